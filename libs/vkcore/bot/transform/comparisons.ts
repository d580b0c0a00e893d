/*
 * Rewrites the matches of an answer in place, number by number. The words around a number decide
 * which field it belongs to, and the metadata whether that field can hold an amount. The span from
 * field to number, with the operator words, then becomes one entity: a condition with attribute,
 * operator and code, or an unsupported phrase. Numbers without such a field stay as they are,
 * unless they're percentages.
 */
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { isObject } from '../../runtime/isObject.ts';
import type { FullMatch, IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { constructBotEntities, matchesOf, replaceMatches, valuesOf } from '../language/entities.ts';
import { type BotEntityMap, getEntityMapping } from '../language/entityMap.ts';
import { readFollowingOperator, resolveOperator } from './params.ts';

const { NUMBER_ENTITY, FIELD_VALUE_ENTITY, UNSUPPORTED_ENTITY, VK_STANDARD_FIELDS } = BotEntity;

const links =
  'is|are|of|at|over|above|under|below|more|less|fewer|higher|lower|greater|bigger|smaller|than|least|most|up|to|between|exactly';
const percentPattern = /^ ?(?:%|percent\b|per cent\b)/i;
/**
 * Other words in between break the link, so "credit limit of Acme over 100k" doesn't tie the
 * amount to the field.
 */
const beforeNumber = new RegExp(`^(?:\\s+(?:${links}))*\\s*$`, 'i');
const afterNumber = /^\s*(?:%|percent|per cent)?\s*(?:or (?:more|less))?\s*$/i;

/** Finds the field with which an amount is compared, as in "credit limit over 100k" or "more than 50 employees". */
const findComparedField = (
  query: string,
  fields: readonly FullMatch[],
  from: number,
  to: number,
): FullMatch | undefined =>
  fields.find(({ beginOffset, endOffset }) =>
    endOffset <= from
      ? beforeNumber.test(query.slice(endOffset, from))
      : beginOffset >= to && afterNumber.test(query.slice(to, beginOffset)),
  );

/**
 * Turns comparisons with numeric fields into conditions on these fields. Other numbers are compared with the usual
 * amount of the type, such as the revenue of a deal.
 */
export async function recognizeComparisons(answer: IBotResponse, resource: string, map: BotEntityMap): Promise<void> {
  const type = (await MetadataProvider.getInstance()).findType(resource);
  const mapping = getEntityMapping(VK_STANDARD_FIELDS, resource, map);
  const entities = constructBotEntities(answer, true);
  const numbers = matchesOf(entities, NUMBER_ENTITY);
  const fields = matchesOf(entities, VK_STANDARD_FIELDS);
  const numberAt = (index: number) => {
    const value = valuesOf(entities, NUMBER_ENTITY)[index];
    return isObject(value) ? value.number : undefined;
  };
  let end = 0;
  for (const [index, number] of numbers.entries()) {
    // The second number of a range
    if (number.beginOffset < end) continue;
    const next = numbers[index + 1];
    const isRange =
      next !== undefined &&
      /\bbetween\s*$/i.test(answer.query.slice(0, number.beginOffset)) &&
      /^\s*and\s*$/i.test(answer.query.slice(number.endOffset, next.beginOffset));
    const to = isRange ? next.endOffset : number.endOffset;
    // Starts behind the whole range, so that "between 50 and 100 employees" finds its field after
    // the 100.
    const field = findComparedField(answer.query, fields, number.beginOffset, to);
    const attribute = mapping?.values?.[String(field?.value)]?.key;
    // A field without an attribute in this type passes, so that it's marked as unsupported below
    // instead of being skipped here.
    const isNumeric = !attribute || ['integer', 'number'].includes(type?.getAttribute(attribute)?.type ?? '');
    // A percentage is no amount, either.
    const isPercentage = percentPattern.test(answer.query.slice(to));
    if (!(field && isNumeric) && !isPercentage) continue;
    const [operatorWords = ''] =
      new RegExp(`(?:\\b(?:${links})\\s+)+$`, 'i').exec(answer.query.slice(0, number.beginOffset)) ?? [];
    const compared = field && isNumeric ? field : number;
    // In "more than 50 employees", the number begins at 10 and the operator words take 10
    // characters, so the span runs from 0 to 22.
    const begin = Math.min(compared.beginOffset, number.beginOffset - operatorWords.length);
    end = Math.max(compared.endOffset, to);
    // Words before the number come first, then those after it. The percent sign is cut off so that
    // "50% or more" leaves "or more" to read.
    const operator = isRange
      ? 'between'
      : (resolveOperator(entities, map, NUMBER_ENTITY, index) ??
        readFollowingOperator(answer.query.slice(number.endOffset).replace(percentPattern, '')) ??
        'equals');
    // "Revenue between 50 and 100" gives "50::100". The loop then skips the 100, because it begins
    // before `end`.
    const code = isRange ? `${numberAt(index)}::${numberAt(index + 1)}` : numberAt(index);
    const words = answer.query.slice(begin, end);
    // Deals have no employees.
    const [entity, value] =
      attribute && compared === field
        ? [FIELD_VALUE_ENTITY, { attribute, operator, code }]
        : [UNSUPPORTED_ENTITY, words];
    replaceMatches(answer, begin, end, entity, value);
  }
}
