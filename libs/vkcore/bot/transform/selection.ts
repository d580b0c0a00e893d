import type { UserSelection } from '../contract/botQueryRequest.ts';
import type { BotEntities } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { textsOf } from '../language/entities.ts';

const ordinals = ['first', 'second', 'third', 'fourth', 'fifth', 'sixth', 'seventh', 'eighth', 'ninth', 'tenth'];

/** Returns the number that the user chooses from a list, with digits or as "the second one". -1 if there is none. */
export function readIndex(utterance: string): number {
  const text = utterance.trim().toLowerCase();
  const digits = /^#?(\d{1,3})[.)]?$/.exec(text);
  if (digits) return Number(digits[1]);
  const position = ordinals.indexOf(/^(?:the )?(\p{L}+)(?: one)?$/u.exec(text)?.[1] ?? '');
  return position < 0 ? -1 : position + 1;
}

const ordinalPattern = new RegExp(
  `(?<![\\p{L}\\p{N}])(?:the (?:(${ordinals.join('|')})|(last))(?: one|(?=[.!?]*$))|(?:number |#)(\\d{1,2}))(?![\\p{L}\\p{N}])`,
  'iu',
);

/**
 * Finds words such as "the second one" in a longer sentence. Returns the number in a list with `count` entries, and the
 * position of the words.
 */
export function findOrdinal(utterance: string, count: number) {
  const match = ordinalPattern.exec(utterance);
  if (!match) return undefined;
  const [words, ordinal = '', last, digits] = match;
  const index = last ? count : Number(digits ?? ordinals.indexOf(ordinal.toLowerCase()) + 1);
  return { index, from: match.index, to: match.index + words.length };
}

const commandPattern =
  /^(?:please )?(?:show|find|get|give|tell|list|open|display|search|look|who|whose|what|when|where|which|how)\b/i;

/** Whether the utterance is a new request, whatever the assistant has asked. */
export const isCommand = (utterance: string): boolean => commandPattern.test(utterance.trim());

/** Whether the utterance changes the record that the conversation is about, as in "make it Thursday". */
export const changesRecord = (utterance: string): boolean =>
  /\b(?:make|move|change|set|push|shift) (?:it|this|that)\b/i.test(utterance);

const showPattern =
  /^(?:(?:please|can|could|you|i|mean|want|open|show|tell|give|get|take|choose|pick|select|me|up|about|it|this|that|them|him|her)\b\s*)*[.!?]*$/i;

/** Whether the user only wants to see a record. */
export const isShowing = (utterance: string): boolean => showPattern.test(utterance.trim());

const yesPhrases =
  'yes|y|yea|yeah|yep|yup|sure|ok(?:ay)?|all ?right|right|correct|exactly|absolutely|definitely|of course|certainly|' +
  'go ahead|go for it|please do|save|confirm|(?:do|save|create|add|confirm|keep|log) (?:it|that|this)|perfect|fine|great|grand|lovely|brilliant|super|excellent|' +
  "(?:it|that|this)(?:['’]?s| is| looks| sounds) (?:right|correct|fine|good|ok(?:ay)?|perfect|great)|(?:looks|sounds|all) good";
const noPhrases =
  "no|n|nope|nah|no way|not (?:now|today|yet|really)|rather not|don['’]?t(?: (?:do|save|create|add|keep|log) (?:it|that|this))?|" +
  'do not (?:do|save|create|add|keep|log) (?:it|that|this)|(?:discard|drop|delete|scrap) (?:it|that|this)';
/** Words that don't change the meaning of a yes or no. */
const fillerWords = 'please|thanks?|thank you|now|then|just|well|oh|i said|for me';

/** Matches texts that consist of the phrases and fillers, and contain at least one of the phrases. */
const createReplyPattern = (phrases: string) => {
  const separator = '[\\s,.!;–-]+';
  const fillers = `(?:(?:${fillerWords})${separator})*`;
  return new RegExp(`^${fillers}(?:${phrases})(?:${separator}(?:${phrases}|${fillerWords}))*[\\s,.!]*$`, 'i');
};
const yesPattern = createReplyPattern(yesPhrases);
const noPattern = createReplyPattern(noPhrases);

/** Returns the answer to a yes-or-no question. Undefined for replies that say anything else, such as "yes, on Monday". */
export function readYesOrNo(utterance: string): 'YES' | 'NO' | undefined {
  const text = utterance.trim();
  if (noPattern.test(text)) return 'NO';
  return yesPattern.test(text) ? 'YES' : undefined;
}

/**
 * Whether the user wants to discard a new record, when asked for confirmation. "Delete it" then means yes, and "save it"
 * means no.
 */
export const isDiscarding = (utterance: string, yesOrNo: 'YES' | 'NO' | undefined): boolean =>
  yesOrNo === 'YES'
    ? !/\b(?:save|keep|create|add|log|confirm)\b/i.test(utterance)
    : yesOrNo === 'NO' && /^(?:(?:please|just) )?(?:discard|drop|delete|scrap)\b/i.test(utterance.trim());

/** Reads the choice from the text itself, because tapping a card only sends its number. */
export function readSelection(utterance: string, entities: BotEntities): UserSelection {
  const text = utterance.trim();
  const [answer] = textsOf(entities, 'Q_YesNo');
  const yesOrNo = readYesOrNo(text) ?? [answer].find((each) => each === 'YES' || each === 'NO');
  const standalone = textsOf(entities, BotEntity.STANDALONE_QUERY_ENTITY);
  const index = readIndex(text);
  return {
    ...(index >= 0 && { index }),
    ...(yesOrNo && { yes_no: yesOrNo }),
    ...(standalone.includes('searchAllResults') && { searchAllResults: true }),
    ...(standalone.includes('startNewSearch') && { startNewSearch: true }),
  };
}

/** Shortens "show me my accounts" to "my accounts", which can be the name of a list. */
export const withoutCommand = (utterance: string): string =>
  utterance
    .trim()
    .replace(/^(?:(?:please|can you|could you|what are|show|find|get|give|tell|list|open|display)\s+)+(?:me\s+)?/i, '')
    .replace(/[.!?]+$/, '');

/** Whether the user wants to leave a field empty. */
export const isSkip = (utterance: string): boolean =>
  /^(?:skip|leave (?:it )?(?:out|empty)|none)[.!]*$/i.test(utterance.trim());

/** Whether the user wants to cancel. */
export const isCancel = (utterance: string): boolean =>
  /^(?:(?:oh|no|ok(?:ay)?|actually|wait|sorry|please|just)\b[\s,.!–-]*)*(?:(?:cancel|forget|stop)(?: (?:it|that|this))?|never ?mind|restart|start (?:over|again))(?:,? (?:please|thanks|thank you))?[.!]*$/i.test(
    utterance.trim(),
  );

/** Whether the user wants to see the next page of a list. */
export const isAskingForMore = (utterance: string): boolean =>
  /^(?:(?:please|can you|could you|show|see|give|load|list|display|me|any|some|the|what about|and)\s+)*(?:more|next page|next ones?|rest|others)(?:,? please)?[.!?]*$/i.test(
    utterance.trim(),
  );
