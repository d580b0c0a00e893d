import { isObject } from '../../runtime/isObject.ts';
import type { UserSelection } from '../contract/botQueryRequest.ts';
import { LAST } from '../contract/botQueryRequest.ts';
import type { BotEntities } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { matchesOf, textsOf, valuesOf } from '../language/entities.ts';

const { ORDINAL_ENTITY, YES_NO_ENTITY, STANDALONE_QUERY_ENTITY } = BotEntity;

/** Returns what the user has chosen: yes or no, a position in a list, or another way to search. */
export function readSelection(entities: BotEntities): UserSelection {
  const yesOrNo = textsOf(entities, YES_NO_ENTITY).find((answer) => answer === 'YES' || answer === 'NO');
  const standalone = textsOf(entities, STANDALONE_QUERY_ENTITY);
  const [ordinal] = valuesOf(entities, ORDINAL_ENTITY);
  const position = isObject(ordinal) ? Number(ordinal.number) : undefined;
  return {
    ...(position !== undefined && { index: position < 0 ? LAST : position }),
    ...(yesOrNo && { yes_no: yesOrNo }),
    ...(standalone.includes('searchAllResults') && { searchAllResults: true }),
    ...(standalone.includes('startNewSearch') && { startNewSearch: true }),
  };
}

/** Whether a position can also be a day, as in "and on the first", unlike in "with the first one on Tuesday" */
export function canBeDay(entities: BotEntities): boolean {
  const [ordinal] = matchesOf(entities, ORDINAL_ENTITY);
  return matchesOf(entities, BotEntity.DATE_ENTITY).some(({ beginOffset }) => beginOffset === ordinal?.beginOffset);
}

/** Returns the item at a position that the user has chosen. */
export const itemAt = <Item>(items: readonly Item[], index: number): Item | undefined =>
  index === LAST ? items.at(-1) : items[index - 1];
