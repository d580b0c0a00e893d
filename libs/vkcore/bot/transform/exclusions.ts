import type { IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { replaceMatches } from '../language/entities.ts';
import { singularOf } from '../language/phrases.ts';

const { UNSUPPORTED_ENTITY } = BotEntity;

const typeEntities: readonly string[] = [
  BotEntity.VK_STANDARD_OBJECT_ENTITY,
  BotEntity.VK_CUSTOM_OBJECT_ENTITY,
  BotEntity.OPEN_ENTITY,
  BotEntity.OVERDUE_ENTITY,
];

/** Entities that searches can only include. They can exclude values of fields, as in "leads not from the web". */
const includedEntities = [
  BotEntity.VK_RECORD_NAME,
  BotEntity.DATE_ENTITY,
  BotEntity.DURATION_ENTITY,
  BotEntity.TIME_ENTITY,
  BotEntity.NUMBER_ENTITY,
  BotEntity.VK_STANDARD_FIELDS,
  BotEntity.VK_CUSTOM_FIELDS,
  BotEntity.VK_STANDARD_CHILD,
  BotEntity.VK_CUSTOM_CHILD,
];

const link = 'at|by|closing|due|for|from|in|on|with|over|under|above|below|after|before|more|less';
/**
 * Matches words such as "without" before a second type, as in "customers without open deals" or "open deals per
 * customer".
 */
const typePattern = /\b(?:without|with no|(?:has|have) no|per)(?: (?:any|an?))?\s+$/i;
/** Matches the words before what users exclude, as in "tasks not for Kerrigan" or "contacts with no email address". */
const exclusionPattern = new RegExp(
  `(?:\\b(?:except|excluding|without|other than|besides|apart from|outside|but not|(?:with|has|have) no|missing)|(?:\\bnot|\\b(?:(?:that|which|who) )?(?:are|is|was|were|do|does|did|has|have)n['’]?t)(?= (?:${link})\\b))(?: (?:${link}|the|an?|any|than|ones?|those|anything|everything))*\\s+$`,
  'i',
);

const otherLinks = 'with|having|have|has|for|of|at|from|by|and|or';
/** Matches the words before a second type, as in "customers with open deals" or "tasks and appointments". */
const otherTypePattern = new RegExp(
  `(?:\\b(?:that|who|which) )?\\b(?:${otherLinks})\\s+(?:(?!(?:${otherLinks})\\b)[\\p{Ll}’'-]+\\s+){0,3}$`,
  'u',
);

/**
 * Finds a second list in an utterance, as in "customers with open deals". It can't filter the first list. Only single
 * records can, as in "deals of the Acme account".
 */
function findOtherTypes({ query, fullEntityMatches }: IBotResponse): readonly { from: number; to: number }[] {
  const types = [...(fullEntityMatches[BotEntity.VK_STANDARD_OBJECT_ENTITY] ?? [])].sort(
    (one, other) => one.beginOffset - other.beginOffset,
  );
  const [first, ...others] = types.filter(({ originalString }) => singularOf(originalString) !== originalString);
  if (!first || types[0] !== first) return [];
  return others.flatMap(({ value, beginOffset, endOffset }) => {
    const from = value === first.value ? -1 : query.slice(first.endOffset, beginOffset).search(otherTypePattern);
    return from < 0 ? [] : [{ from: first.endOffset + from, to: endOffset }];
  });
}

/**
 * Marks names, dates and amounts that the user excludes as unsupported, so that the answer mentions them. Otherwise,
 * "tasks not for Kerrigan" would find the tasks for Kerrigan.
 */
export function setExclusionsAside(answer: IBotResponse): void {
  const { query } = answer;
  const exclusions: { from: number; to: number }[] = [];
  const matches = [...includedEntities, ...typeEntities].flatMap((entity) => answer.fullEntityMatches[entity] ?? []);
  for (const { beginOffset, endOffset, entityName } of matches.sort(
    (one, other) => one.beginOffset - other.beginOffset,
  )) {
    const last = exclusions.at(-1);
    const isType = typeEntities.includes(entityName);
    const from = (isType ? typePattern : exclusionPattern).exec(query.slice(0, beginOffset))?.index;
    // Extends the last exclusion, as in "except Wednesday and Thursday" or "without open deals".
    const separator = isType ? /^\s*$/ : /^\s*(?:,|(?:, ?)?(?:and|or))\s+(?:the )?$/i;
    if (last && separator.test(query.slice(last.to, beginOffset))) last.to = endOffset;
    else if (from !== undefined) exclusions.push({ from, to: endOffset });
  }
  exclusions.push(
    ...findOtherTypes(answer).filter(({ to }) => !exclusions.some((each) => each.from < to && to <= each.to)),
  );
  for (const { from, to } of exclusions) {
    replaceMatches(answer, from, to, UNSUPPORTED_ENTITY, query.slice(from, to));
  }
}
