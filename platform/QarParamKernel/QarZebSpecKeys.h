/*
 * Declares the texts and keys by which knowledge features keep their attributes, so that code asks
 * for them by identifier and a misspelt one doesn't compile. One list macro names each attribute
 * with its kinds; a second macro, handed to it as ATTRIBUTE, turns each entry into a text constant
 * and a key got from QarSpecAttrKey. The texts are there at compile time, while the keys are made
 * when the program or library starts. An attribute whose text differs from its identifier is
 * written out by hand after the list, followed by plain names that have no key.
 */
#pragma once

#include "QarSpecAttrKey.h"

// Attributes of knowledge features: for each x its name QARZEB_SPECATTR_x and its key QARZEB_SPECKEY_x. Ready before
// the statics of whoever includes this.

// Name, kind, kind of a list's entries.
#define QARZEB_SPEC_ATTRIBUTES(ATTRIBUTE)                                                                              \
    /* relations */                                                                                                    \
    ATTRIBUTE(relparamin, TCList, TCReference)                                                                         \
    ATTRIBUTE(relparamout, TCList, TCReference)                                                                        \
    ATTRIBUTE(relcomp, TCList, TCComponent)                                                                            \
    ATTRIBUTE(relactive, TCReference)                                                                                  \
    ATTRIBUTE(relsynchrone, TCBoolean)                                                                                 \
    ATTRIBUTE(relcomment, TCText)                                                                                      \
    ATTRIBUTE(relexpr, TCComponent)                                                                                    \
    ATTRIBUTE(intermede, TCList, TCReference)                                                                          \
    ATTRIBUTE(relformalparam, TCList, TCReference)                                                                     \
    ATTRIBUTE(result, TCReference)                                                                                     \
    ATTRIBUTE(sever, TCReference)                                                                                      \
    ATTRIBUTE(satisfaction, TCReference)                                                                               \
    ATTRIBUTE(distance, TCReference)                                                                                   \
    ATTRIBUTE(cstpriority, TCInteger)                                                                                  \
    ATTRIBUTE(signature, TCText)                                                                                       \
    ATTRIBUTE(rsyma, TCReal)                                                                                           \
    ATTRIBUTE(rsymb, TCReal)                                                                                           \
    ATTRIBUTE(eqdimvalue, TCReference)                                                                                 \
    ATTRIBUTE(associations, TCList, TCText)                                                                            \
    ATTRIBUTE(configrow, TCInteger)                                                                                    \
    ATTRIBUTE(request, TCReference)                                                                                    \
    ATTRIBUTE(sheet, TCComponent)                                                                                      \
    /* texts of expressions */                                                                                         \
    ATTRIBUTE(comment, TCText)                                                                                         \
    ATTRIBUTE(param, TCText)                                                                                           \
    ATTRIBUTE(body, TCText)                                                                                            \
    ATTRIBUTE(opened, TCInteger)                                                                                       \
    /* sets */                                                                                                         \
    ATTRIBUTE(paramcomp, TCList, TCComponent)                                                                          \
    ATTRIBUTE(comp, TCList, TCComponent)                                                                               \
    ATTRIBUTE(OptSetComponents, TCList, TCComponent)                                                                   \
    /* scripts, reactions, behaviours */                                                                               \
    ATTRIBUTE(scriptText, TCText)                                                                                      \
    ATTRIBUTE(entryPoint, TCText)                                                                                      \
    ATTRIBUTE(scriptArguments, TCText)                                                                                 \
    ATTRIBUTE(sourceList, TCList, TCReference)                                                                         \
    ATTRIBUTE(event, TCList, TCText)                                                                                   \
    ATTRIBUTE(typeSource, TCList, TCText)                                                                              \
    ATTRIBUTE(reactionAction, TCComponent)                                                                             \
    ATTRIBUTE(reactionType, TCInteger)                                                                                 \
    ATTRIBUTE(bhvmyEvent, TCText)                                                                                      \
    ATTRIBUTE(bhvAction, TCText)                                                                                       \
    /* sheets */                                                                                                       \
    ATTRIBUTE(copymode, TCInteger)                                                                                     \
    ATTRIBUTE(sheetcopy, TCList, TCText)                                                                               \
    ATTRIBUTE(rowsnb, TCInteger)                                                                                       \
    ATTRIBUTE(columnsnb, TCInteger)                                                                                    \
    ATTRIBUTE(verticalColumns, TCInteger)                                                                              \
    ATTRIBUTE(filedate, TCText)                                                                                        \
    ATTRIBUTE(excelsheet, TCReference)                                                                                 \
    ATTRIBUTE(sheetIndex, TCInteger)                                                                                   \
    ATTRIBUTE(filepath, TCOctets)                                                                                      \
    /* lists and placeholders */                                                                                       \
    ATTRIBUTE(Operation, TCText)                                                                                       \
    ATTRIBUTE(ListSize, TCReference)                                                                                   \
    ATTRIBUTE(deletedType, TCText)                                                                                     \
    /* added to a feature on first use */                                                                              \
    ATTRIBUTE(ErrorCatched, TCInteger)                                                                                 \
    ATTRIBUTE(semlinks, TCList, TCComponent)                                                                           \
    ATTRIBUTE(standsfor, TCReference)                                                                                  \
    ATTRIBUTE(warning, TCReference)                                                                                    \
    ATTRIBUTE(weight, TCReal)                                                                                          \
    ATTRIBUTE(pointsDT, TCReference)                                                                                   \
    ATTRIBUTE(paramcomment, TCText)                                                                                    \
    ATTRIBUTE(Equals, TCReference)                                                                                     \
    ATTRIBUTE(Reference, TCLink)                                                                                       \
    ATTRIBUTE(ReferenceAttributeName, TCText)                                                                          \
    ATTRIBUTE(RefRefLink, TCReference)                                                                                 \
    ATTRIBUTE(ContextualLink, TCReference)                                                                             \
    ATTRIBUTE(ReferenceUpdateStamp, TCInteger)

// The keys are never destroyed: statics of other libraries may still ask.
#define QARZEB_SPEC_CONSTANTS(name, ...)                                                                               \
    inline constexpr char QARZEB_SPECATTR_##name[] = #name;                                                            \
    inline const QarISpecAttrKey_var& QARZEB_SPECKEY_##name =                                                          \
        *new QarISpecAttrKey_var(QarSpecAttrKey::Get(#name, __VA_ARGS__));
// Here the list becomes code. The entry (relactive, TCReference) gives QARZEB_SPECATTR_relactive
// with the text "relactive", and QARZEB_SPECKEY_relactive from Get("relactive", TCReference). A
// list such as relparamin passes both its kinds on through __VA_ARGS__. As # and ## take the name
// as it is written, a macro that happens to be called like an entry doesn't change it. Renaming an
// entry also changes the text asked for, not just the identifier, and entering a name twice
// doesn't compile. The helper macro must still be defined at this line; the list stays defined
// afterwards and can be expanded with another macro.
QARZEB_SPEC_ATTRIBUTES(QARZEB_SPEC_CONSTANTS)
#undef QARZEB_SPEC_CONSTANTS

inline constexpr char QARZEB_SPECATTR_cstprecision[] = "Precision";
// Written out because the list would make the text from the identifier and ask for "cstprecision",
// while the attribute is called "Precision". The form is the same as in the list. Being inline and
// not a template, the key is initialised before the statics that follow it in an including file,
// which is what lets those use it. The reference is bound to a handle made with new that nothing
// deletes, so the handle outlasts the destruction of statics at exit.
inline const QarISpecAttrKey_var& QARZEB_SPECKEY_cstprecision =
    *new QarISpecAttrKey_var(QarSpecAttrKey::Get(QARZEB_SPECATTR_cstprecision, TCReal));

// Names of late types, of types, and of features that no user names.
inline constexpr char QARZEB_SPEC_Relation[] = "Relation";
// A text without a key: as a constexpr it needs no work at start, so it can be used from any
// static without regard to order. With inline, the including files share one array, where
// constexpr alone would give each file its own.
inline constexpr char QarZEB_SPEC_Feature[] = "Feature";
// The text begins with "Qar", which the end of the identifier leaves out, and so does that of the
// relation set below. So these texts can't be made from the identifiers with #, as those in the
// list are.
inline constexpr char QARZEB_SPEC_ExternalParameterSet[] = "QarExternalParameterSet";
inline constexpr char QARZEB_SPEC_RelationSet[] = "QarRelationSet";
