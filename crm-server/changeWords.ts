/*
 * Builds the source strings of regular expressions that recognize requests to change a record,
 * such as its stage, amount or date. Small fragments for words combine into larger ones for
 * amounts, moments and records, and a caller joins these into whole patterns. They are in lower
 * case, so the text must be too, unless the pattern ignores case. `record` uses `\p{L}`, which
 * needs the `u` or `v` flag. Groups written here don't capture, so they don't shift a caller's
 * group numbers.
 */
import { amountWords } from './spokenAmounts.ts';
import { dayWords, durationWords, timeWords } from './spokenTimes.ts';

/** New values, by the field that contains them. */
export const fieldValues = {
  stage: '(?:the )?(?:qualification|site survey|proposal|negotiation)s?(?: stage)?',
  status: 'won|lost|qualified|unqualified|retired|rejected',
  rank: 'hot|warm|cool|cold',
  priority: '(?:high|medium|normal|low|top) priority|urgent',
  done: 'done|completed?|finished|sorted|taken care of',
  canceled: 'cancell?ed|called off',
  dead: 'dead|gone cold|not happening',
};
/** After a month, "2027" is a year. */
const months =
  'january|february|march|april|may|june|july|august|september|october|november|december|spring|summer|autumn|winter';
/**
 * Digits count only with thousands separators, as in "250.000", or from four digits on. The
 * lookbehind keeps the year in "may 2027" from being an amount.
 */
export const amount = `(?:${amountWords}|\\d{1,3}(?:[.,]\\d{3})+|(?<!(?:${months}) )\\d{4,})(?: ?euros?)?`;
/**
 * The lookahead keeps "ten" in "ten percent" from being a time.
 */
const hour =
  '(?:\\d{1,2}(?:[:.]\\d\\d)?|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve)(?! (?:percent|per cent|%))';
export const day = `(?:${dayWords}|${durationWords}|next (?:week|month|year))`;
const time = `(?:${timeWords}|(?:at |around )?${hour})`;
/**
 * Day and time can come in either order, and one is enough: "next week, at 10:30", "at 10:30 next
 * week" or "next week".
 */
export const moment = `(?:${day}(?:,? ${time})?|${time}(?:,? (?:on )?${day})?)`;

export const meeting = '(?:meeting|appointment|visit|lunch|breakfast|dinner|coffee|demo|call|review)';
const plurals =
  '(?:deals|opportunities|leads|tasks|to-?dos|meetings|appointments|visits|calls|customers|accounts|contacts|ones)';
export const fields =
  '(?:amount|value|revenue|budget|price|stage|status|rank|priority|(?:close|closing|due) date|subject|name|time)';
/**
 * A bare alternation, so callers must group it. A verb added here also can't be part of a record's
 * name without an article, through `otherBeginnings`.
 */
export const verbs =
  'put|make|set|change|update|switch|turn|mark|adjust|move|push|shift|slide|reschedule|postpone|delay|bring|bump|raise|increase|lower|reduce|drop|cut|knock|do';
const otherBeginnings = `${verbs}|stick|pop|need|task|lead|deal|what|when|who|whom|which|where|why|how|did|do|does|is|are|was|were|has|have|had|can|could|will|would|should|any|anything|i|we|you|he|she|it|they|there|this|that|no|not|yes|if|show|find|list|open|tell|give|get|create|add|book|schedule|plan|log|remind|reminder|new|an?|another|call|ring|phone|text|email|message|send|note|meeting|visit|lunch|coffee|with|for|at|on|in|only|just|and|or|but`;
/** Words for one record, such as "the heat recovery deal in Bandon", "Kerrigan's lead" or "my 2 o'clock". */
export const record =
  `(?![^?]*\\b(?:${plurals}|mobile|phone|number|e-?mail|address)\\b)(?!(?:the|its|my|our) (?:(?:one|first|second|third|last|next)|${fields}(?! list))\\b)` +
  `(?:(?:the|my|our) |(?=(?:(?!(?:${otherBeginnings}|to|as)\\b)[\\p{L}\\d&’'-]+ ){1,4}(?:deal|opportunity|lead|task|visit|meeting|job|order|contract|project)\\b))(?:[^?,;:]|:(?=\\d)|,(?= (?!(?:${otherBeginnings}|the|so)\\b)[^?,]* (?:deal|opportunity)\\b)){2,70}?`;

export const directions = '(?:out|up|down|back|forward|on|over)';
/**
 * Ends with a space: "we've just " is "we", "'ve", " just" and that space.
 */
export const actor = "(?:(?:i|we|they|he|she)(?:['’](?:ve|d|s|ll)| have| has)?(?: just| finally| now)? )";
export const pastVerbs =
  'moved|pushed|postponed|delayed|brought|bumped|raised|increased|lowered|reduced|dropped|cut|knocked|put|set';

export const begin = '^(?:(?:and|so|ok|well) )*';
/** Matches polite words at the end of a request. */
export const polite = '(?: (?:for me|please|thanks|so|then|now|again|finally|already))*[\\s.!]*$';
