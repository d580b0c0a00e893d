/*
 * Turns one parameter and its raw value into a condition for the search service. toCriterion
 * converts the operator and then branches on it: lists are split, ranges get two bounds, $npr
 * carries no value, and other operators keep the value as it is. The attribute's type in the shape
 * decides how text is parsed.
 */
import dayjs from 'dayjs';
import { holdsNumbers } from '../../model/attribute.ts';
import type { QueryParam } from '../../model/queryParam.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import { formatDate } from '../../util/dates.ts';
import { toExactNumber } from '../../util/exactNumbers.ts';
import type { FieldCriterion } from './criteria.ts';
import { toSearchOperator } from './operators.ts';

/** Escape sequence for a comma in a comma-separated list of values. */
const escapedComma = /\$\{%2C\}/g;

const toInteger = (text: string) => Number.parseInt(text, 10);

/** Creates the condition for a parameter's value. It still contains the application's attribute name. */
export function toCriterion(param: QueryParam, value: unknown, shape: ShapedTypeDefinition): FieldCriterion {
  const attribute = param.getId();
  const op = toSearchOperator(param.getOperator());
  const { attributes, resourceName } = shape.typeDefinition;
  // An attribute that the type doesn't define is treated as text.
  const type = attributes.get(attribute)?.type.toLowerCase() ?? 'string';
  if (op === '$in') return { attribute, op, values: splitValues(value, type) };
  if (op === '$wi') return { attribute, op, ...splitRange(value, type) };
  if (op === '$npr') return { attribute, op };
  const isRecordSet = resourceName === 'opportunities' && attribute === 'RecordSet';
  return { attribute, op, value: isRecordSet ? `CRV_${String(value)}` : value };
}

function splitValues(value: unknown, type: string): readonly unknown[] {
  if (holdsNumbers(type)) return String(value).split(',').map(toExactNumber);
  // Splits before it restores escaped commas, or they would separate values too: "a${%2C}b,c"
  // gives "a,b" and "c".
  return typeof value === 'string' ? value.split(',').map((piece) => piece.replace(escapedComma, ',')) : [value];
}

/** Ranges of the application include their end. Those of the search service don't. */
function splitRange(value: unknown, type: string): Pick<FieldCriterion, 'value1' | 'value2'> {
  const [from, to, ...more] = String(value).split('::');
  // Anything but exactly two parts yields no bounds, so "10" leaves just the attribute and the
  // operator.
  if (from === undefined || to === undefined || more.length > 0) return {};
  // Adding 1 keeps the end included, but only for whole numbers: "10::20" becomes 10 and 21.
  if (holdsNumbers(type)) return { value1: toInteger(from), value2: toInteger(to) + 1 };
  // A date's end moves to the next day, from 2024-01-31 to 2024-02-01. Other types keep their end
  // unchanged.
  return { value1: from, value2: type === 'date' ? formatDate(dayjs(to).add(1, 'day').toDate()) : to };
}
