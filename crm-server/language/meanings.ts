import { isJsonObject, type JsonObject } from '../route.ts';

/**
 * Meanings of whole sentences that no entity contains, and the words that say them. The app's `Meanings` explain each. If an
 * expression has a group, only that is the words.
 */
const expressions: Readonly<Record<string, RegExp>> = {
  absent:
    /\b(?:can['’]?t|cannot|can not|not|isn['’]t) (?:come|coming|make it)\b|^\s*\S+(?: \S+)?(?: has)?(?: just)? cancell?ed(?: on (?:me|us))?\s*$/i,
  again: /\bagain\b/i,
  also: /^(?:and|also|then|plus)\b/i,
  another: /^(?:(?:also|and|plus) )?(?:another|one|(?:the )?same)\b/i,
  called: /\b(?:called|phoned|rang|rung)\b/i,
  dated: /^the \w+ was\b/i,
  former: /\bnot (?:(?:with|for|at|to) )?([^\s,]+)/i,
  instead: /\binstead\b.*/i,
  last: /\blast\b/i,
  left: /\bleft\b/i,
  onlyKind:
    /^\s*(?:how many((?:\s+\S+){1,2}?)(?: are (?:there|here)\W*)?|(?:what|which)(?:\s+\S+){1,2} are (?:there|here)\W*)\s*$/i,
  there: /\bt?here\b/i,
  whereabouts:
    /^\W*(?:(?:(?:i|we)(?:['’]?m|['’]?re| am| are) )?(?:(?:now|just|here|back|already|arrived) )*(?:at|in|outside|leaving)|(?:(?:i|we)(?:['’]?m|['’]?re| am| are) )?on (?:my|the) way to)\b/i,
};

/** Words for an appointment or report that is a meal, unlike "a visit to Aoife, she wants a coffee machine" */
const meal = /lunch|coffee|breakfast|dinner/i;

/** Returns the user's words for the types of records. */
function typeWordsOf({ fullEntityMatches }: JsonObject): readonly string[] {
  const matches = isJsonObject(fullEntityMatches) ? fullEntityMatches.VK_StandardObjects : undefined;
  return Array.isArray(matches) ? matches.map((match) => (isJsonObject(match) ? `${match.originalString}` : '')) : [];
}

/** Adds the meanings of the whole sentence to its analysis, each with the user's words for it. */
export function addMeanings(analysis: JsonObject): JsonObject {
  const text = `${analysis.correctedQuery ?? analysis.query}`;
  const said = Object.entries(expressions).flatMap(([meaning, expression]) => {
    const [all, part = all] = expression.exec(text) ?? [];
    return part === undefined ? [] : [[meaning, part.trim()] as const];
  });
  const mealWord = typeWordsOf(analysis).find((words) => meal.test(words));
  const meanings: JsonObject = { ...Object.fromEntries(said), ...(mealWord && { meal: mealWord }) };
  return Object.keys(meanings).length > 0 ? { ...analysis, meanings } : analysis;
}
