/*
 * Compares a program that is run again and again with the same text read afresh for each run. The
 * seed fixes a random text, and two equal sets of parameters are made for it. Each step makes the
 * same random change to both sets, runs the old program on one and a new program on the other, and
 * compares error counts and outputs. Values carry over from step to step, so a difference is
 * reported together with the text.
 */
#include "BuiltinCall.h"
#include "QarCallbackManager.h"
#include "QarDuvErrorManager.h"
#include "QarIParmEvents.h"
#include "QarIParmManipulator.h"
#include "QarIZebExpression.h"
#include "QarIZebExpressionFactory.h"
#include "RandomSeries.h"

#include <map>

using namespace Tree;

// What an evaluation has found out may not change the next one: each time, a text gives what it gives where it is new.

namespace
{
// Places 0 to 3 are the inputs a, b, i and p, places 4 to 7 the outputs x, y, n and q. New and
// Change rely on this order.
constexpr const char* signature = "(a : #In #Real, b : #In #Real, i : #In #Integer, p : #In #Boolean, x : #Out #Real, "
                                  "y : #Out #Real, n : #Out #Integer, q : #Out #Boolean) : VoidType";
constexpr int inputs = 4;

QarIZebEvaluator_var Read(const std::string& text)
{
    const QarIZebExpressionFactory_var factory = QarZebUsrFactory::Current();
    return factory->CreateProgram("text", "", signature, text.c_str());
}

class RandomText
{
  public:
    // random_ and variables_ have to be declared before text_, because Text already uses both
    // here. About half the texts begin by giving every output a value.
    explicit RandomText(unsigned seed) : random_(seed), text_((Any(2) ? "x = a y = b n = i q = p " : "") + Text('S', 4))
    {
        repeated_ = Read(text_);
        for (std::vector<QarIZebParm_var>* parameters : {&used_, &expected_})
            for (const int place : {0, 1, 2, 3, 4, 5, 6, 7}) parameters->push_back(New(place));
    }

    std::string Step()
    {
        const int happens = Any(12), place = Any(8);
        // Either a whole number from -2 to 4, which often repeats or hits 0, or a multiple of 1/64
        // from -5 to about 10.6, which a double holds exactly.
        const double value = Any(2) ? Any(7) - 2 : Any(1000) / 64.0 - 5;
        for (std::vector<QarIZebParm_var>* parameters : {&used_, &expected_})
            Change((*parameters)[place], happens, place, value);
        steps_ += std::to_string(happens) + " to " + std::to_string(place) + ": " + std::to_string(value) + "\n";
        const std::string used = Run(repeated_, used_), expected = Run(Read(text_), expected_);
        return used == expected ? "" : text_ + "\ngives\n" + used + "not\n" + expected;
    }
    std::string Steps() const { return steps_; }

  private:
    int Any(int count) { return std::uniform_int_distribution(0, count - 1)(random_); }

    // A text of that kind: R is a real, I an integer, C a condition, S stands for statements. Each is replaced by one,
    // k by the name of a new variable.
    std::string Text(char kind, int depth)
    {
        // The first list of a kind leads to an end, the second goes deeper. A form that stands
        // twice is drawn twice as often.
        static const std::map<char, std::pair<std::vector<std::string>, std::vector<std::string>>> forms = {
            {'R',
             {{"a", "b", "x", "y", "2", "0.5", "i", "n"},
              {"sqrt(R)", "abs(R)", "max(R, R)", "(R / R)", "(R)**2", "(R - R)", "(R * R)", "(R + R)", "(R + R)"}}},
            {'I', {{"i", "n", "3", "100000"}, {"(I + I)", "(I - I)", "(I * I)"}}},
            {'C', {{"p", "q"}, {"(C and C)", "not (C)", "I == I", "R < R", "R >= R"}}},
            {'S',
             {{"x = R ", "x = R ", "y = R ", "n = I ", "q = C "},
              {"if C { S} else { S}", "let k = 0 for k while k < 3 { S}", "S S ", "S S S "}}},
        };
        const auto& [simple, nested] = forms.at(kind);
        // Nesting stops at depth 0, and before that in about one of four draws. Expressions in a
        // statement start at depth 2, however deep the statement lies.
        const auto& chosen = depth <= 0 || Any(4) == 0 ? simple : nested;
        // A new number for each call keeps nested loops from sharing a counter: k may become k7 in
        // one loop and k9 in the loop inside it.
        const std::string variable = "k" + std::to_string(++variables_);
        std::string text;
        for (const char c : chosen[Any(chosen.size())]) {
            if (forms.contains(c))
                text += Text(c, kind == 'S' && c != 'S' ? 2 : depth - 1);
            else
                text += c == 'k' ? variable : std::string(1, c);
        }
        return text;
    }

    // Parameters

    static QarIZebParm_var New(int place)
    {
        if (place == 2 || place == 6) return Values().CreateInteger("", 1);
        if (place == 3 || place == 7) return Values().CreateBoolean("", QarZeb::True);
        return Values().CreateReal("", 1);
    }
    void Change(QarIZebParm_var& parameter, int happens, int place, double value)
    {
        switch (happens) {
        case 0:
            parameter = New(place);
            break;
        case 1:
            parameter->Unset();
            break;
        case 2:
            // Keeps the value object in other hands, so a later run may not write over it.
            held_.push_back(parameter->Value());
            break;
        case 3:
            AddCallback(nullptr, parameter, QarIParmEvents_var(parameter)->GetChangeValueNotification(), &Ignore);
            break;
        case 4:
            // Sets limits for the real outputs x and y; at other places this step changes nothing.
            if (place >= inputs && place < 6) parameter->CreateManipulator()->SetRange(0, 1, 20, 1);
            break;
        default:
            parameter->Valuate(value);
        }
    }
    static void Ignore(const char*, void*, QarNotification*, void*, int) {}

    static std::string Run(const QarIZebEvaluator_var& text, const std::vector<QarIZebParm_var>& parameters)
    {
        QarListValQarBaseUnknown_var arguments;
        for (const QarIZebParm_var& parameter : parameters) arguments.Append(parameter);
        const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
        const QarErrorScope errors(QarErrorScope::Forget, &context);
        std::string told;
        try {
            text->Do(&arguments, NULL_var, &context);
        } catch (const QarError::ThrowSmartPtr&) {
            told = "an error that ends it, ";
        }
        told += std::to_string(QarDuvErrorManager::Instance()->ErrorCount("QarJUXError")) + " errors\n";
        for (std::size_t i = inputs; i < parameters.size(); ++i) {
            const QarIZebInst_var value = parameters[i]->Value();
            char number[40] = "none";
            // %a writes the number exactly, so results that differ in the last bit don't pass as
            // equal.
            if (value) std::snprintf(number, sizeof number, "%a", value->AsReal());
            told += std::string(number) + "\n";
        }
        return told;
    }

    std::mt19937 random_;
    int variables_ = 0;
    const std::string text_;
    QarIZebEvaluator_var repeated_;
    std::vector<QarIZebParm_var> used_, expected_;
    std::vector<QarIZebInst_var> held_;
    std::string steps_;
};
} // namespace

TEST(RandomTexts, GiveTheSameAgainAndAgain) { RunRandomSeries<RandomText>({150, 12}, {20000, 40}); }
