#include "BuiltinCall.h"
#include "QarCallbackManager.h"
#include "QarDuvErrorManager.h"
#include "QarIParmEvents.h"
#include "QarIParmManipulator.h"
#include "QarIZebExpression.h"
#include "QarIZebExpressionFactory.h"
#include "RandomSeries.h"

using namespace Tree;

// What an evaluation has found out may not change the next one: each time, a text gives what it gives where it is new.

namespace
{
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
    explicit RandomText(unsigned seed)
        : random_(seed), text_((Any(2) ? "x = a y = b n = i q = p " : "") + Statements(3))
    {
        repeated_ = Read(text_);
        for (std::vector<QarIZebParm_var>* parameters : {&used_, &expected_})
            for (const int place : {0, 1, 2, 3, 4, 5, 6, 7}) parameters->push_back(New(place));
    }

    std::string Step()
    {
        const int happens = Any(12), place = Any(8);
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

    // Texts

    std::string Real(int depth)
    {
        static constexpr const char* leaves[] = {"a", "b", "x", "y", "2", "0.5", "i", "n"};
        if (!depth || Any(4) == 0) return leaves[Any(8)];
        const std::string first = Real(depth - 1), second = Real(depth - 1);
        switch (Any(9)) {
        case 0:
            return "sqrt(" + first + ")";
        case 1:
            return "abs(" + first + ")";
        case 2:
            return "max(" + first + ", " + second + ")";
        case 3:
            return "(" + first + " / " + second + ")";
        case 4:
            return "(" + first + ")**2";
        case 5:
            return "(" + first + " - " + second + ")";
        case 6:
            return "(" + first + " * " + second + ")";
        default:
            return "(" + first + " + " + second + ")";
        }
    }
    std::string Integer(int depth)
    {
        static constexpr const char* leaves[] = {"i", "n", "3", "100000"};
        if (!depth || Any(3) == 0) return leaves[Any(4)];
        static constexpr const char* operators[] = {" + ", " - ", " * "};
        return "(" + Integer(depth - 1) + operators[Any(3)] + Integer(depth - 1) + ")";
    }
    std::string Condition(int depth)
    {
        if (!depth || Any(4) == 0) return Any(2) ? "p" : "q";
        switch (Any(5)) {
        case 0:
            return "(" + Condition(depth - 1) + " and " + Condition(depth - 1) + ")";
        case 1:
            return "not (" + Condition(depth - 1) + ")";
        case 2:
            return Integer(1) + " == " + Integer(1);
        default:
            return Real(depth - 1) + (Any(2) ? " < " : " >= ") + Real(depth - 1);
        }
    }
    std::string Statements(int depth)
    {
        std::string all;
        for (int count = 1 + Any(3); count; --count) switch (Any(depth ? 8 : 5)) {
            case 0:
                all += "n = " + Integer(2) + " ";
                break;
            case 1:
                all += "q = " + Condition(2) + " ";
                break;
            case 2:
            case 3:
                all += "x = " + Real(3) + " ";
                break;
            case 4:
                all += "y = " + Real(2) + " ";
                break;
            case 5: {
                const std::string k = "k" + std::to_string(++loops_);
                all += "let " + k + " = 0 for " + k + " while " + k + " < 3 { " + Statements(depth - 1) + "} ";
                break;
            }
            default:
                all +=
                    "if " + Condition(2) + " { " + Statements(depth - 1) + "} else { " + Statements(depth - 1) + "} ";
            }
        return all;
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
            held_.push_back(parameter->Value());
            break;
        case 3:
            AddCallback(nullptr, parameter, QarIParmEvents_var(parameter)->GetChangeValueNotification(), &Ignore);
            break;
        case 4:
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
            if (value) std::snprintf(number, sizeof number, "%a", value->AsReal());
            told += std::string(number) + "\n";
        }
        return told;
    }

    std::mt19937 random_;
    int loops_ = 0;
    const std::string text_;
    QarIZebEvaluator_var repeated_;
    std::vector<QarIZebParm_var> used_, expected_;
    std::vector<QarIZebInst_var> held_;
    std::string steps_;
};
} // namespace

TEST(RandomTexts, GiveTheSameAgainAndAgain) { RunRandomSeries<RandomText>({150, 12}, {20000, 40}); }
