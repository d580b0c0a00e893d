import { findUserCountry, splitNumber } from '../../scan/phoneNumbers.ts';

/** Beginnings of mobile numbers after the country code. */
const mobilePrefixes: Readonly<Record<string, RegExp>> = {
  31: /^6/,
  32: /^4/,
  33: /^[67]/,
  34: /^[67]/,
  351: /^9/,
  353: /^8/,
  39: /^3/,
  41: /^7/,
  43: /^6/,
  44: /^7/,
  45: /^[2-6]/,
  46: /^7/,
  47: /^[49]/,
  48: /^[5-8]/,
  49: /^1[5-7]/,
  61: /^4/,
  64: /^2/,
};

/**
 * Whether a phone number is a mobile one. False in countries such as the United States, whose numbers don't show it, and
 * if the country is unknown.
 */
export async function isMobileNumber(number: string): Promise<boolean> {
  const { countryCode = '', number: nationalNumber } = splitNumber(number, await findUserCountry());
  return mobilePrefixes[countryCode]?.test(nationalNumber) ?? false;
}
