import { isEmpty, isValues, type Values } from '../../templates/record.ts';

const maxMatches = 5;

/** Returns the best matches of the server's answer, without records that the user has already picked. */
export function chooseMatches(answer: unknown, pickedKeys: readonly unknown[] = []): readonly Values[] {
  const data = isValues(answer) && isValues(answer.data) ? answer.data : {};
  const matches: readonly unknown[] = Array.isArray(data.result) ? data.result : [];
  const picked = new Set(pickedKeys.map(String));
  return matches
    .filter(isValues)
    .filter(({ PartyId }) => !isEmpty(PartyId) && !picked.has(String(PartyId)))
    .sort((one, other) => Number(other.MatchScore) - Number(one.MatchScore))
    .slice(0, maxMatches);
}

const countryCodes = { MobileCountryCode: 'MobileNumber', WorkPhoneCountryCode: 'WorkPhoneNumber' };

/**
 * Removes the country codes that the form has filled in without a phone number, since they say nothing about the
 * person.
 */
export function withoutUnusedCountryCodes(values: Values): Record<string, unknown> {
  const valuesToCompare = { ...values };
  for (const [code, number] of Object.entries(countryCodes)) {
    if (isEmpty(values[code]) || isEmpty(values[number])) delete valuesToCompare[code];
  }
  return valuesToCompare;
}
