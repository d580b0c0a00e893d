import type { Json, JsonObject } from './route.ts';
import { foldText } from './toPlainMarks.ts';

/** Legal forms that users leave out of a company's name. */
const legalForm =
  /(?:[\s,]+(?:(?:&|and) )?(?:co|company|ltd|limited|teo|teoranta|plc|llc|llp|inc|corp|dac|clg|gmbh|ag|kg|s\.?a|b\.?v)\.?)+$/;

/** Returns a company's name without its legal form, spaces and hyphens, and with "and" for "&". */
const toPlainCompany = (name: string) =>
  name
    .replace(legalForm, '')
    .replace(/&/g, 'and')
    .replace(/[\s.-]/g, '');

/** Returns a name as it's compared with others. Omits what users may leave out, such as accents and apostrophes. */
export function toPlainName(attribute: string, value: Json | undefined): string {
  const name = foldText(String(value ?? ''))
    .replace(/'/g, '')
    .trim()
    .toLowerCase();
  return attribute === 'OrganizationName' ? toPlainCompany(name) : name;
}

/** Returns the record with a name that the user has typed, if there's exactly one. */
export function findByName(
  records: readonly JsonObject[] = [],
  attribute: string,
  name: Json | undefined,
): JsonObject | undefined {
  const typed = toPlainName(attribute, name);
  const found = typed ? records.filter((record) => toPlainName(attribute, record[attribute]) === typed) : [];
  return found.length === 1 ? found[0] : undefined;
}
