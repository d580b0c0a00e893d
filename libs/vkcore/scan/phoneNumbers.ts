import {
  type CountryCode,
  findPhoneNumbersInText,
  getCountryCallingCode,
  isSupportedCountry,
  type PhoneNumber,
  parsePhoneNumberFromString,
} from 'libphonenumber-js';
import { getUserCodes } from '../definition/user/userSettingsProvider.ts';
import type { CardText } from './cardText.ts';

/**
 * Returns the first code that belongs to a country. A user may work in several territories, and not all of them are
 * countries.
 */
const findCountry = (codes: readonly string[]): CountryCode | undefined =>
  codes.map((code) => code.toUpperCase()).find((code): code is CountryCode => isSupportedCountry(code));

/** Returns the digits to dial in the user's country. A foreign number begins with "+" and its country code. */
function toDialedNumber(number: PhoneNumber, country: CountryCode | undefined): string {
  const isAtHome = country !== undefined && number.countryCallingCode === getCountryCallingCode(country);
  return isAtHome ? number.formatNational().replace(/\D/g, '') : number.number;
}

/** Splits off the country code, which some records store in a separate field. */
export function splitNumber(number: string, country: CountryCode | undefined) {
  const parsed = parsePhoneNumberFromString(number, country);
  return { countryCode: parsed?.countryCallingCode, number: parsed?.nationalNumber ?? number };
}

/** Returns the user's country, which applies to numbers without a country code. */
export const findUserCountry = async (): Promise<CountryCode | undefined> =>
  findCountry((await getUserCodes('Territory')) ?? []);

const cleanLabel = (text: string) => text.trim().replace(/[^a-zA-Z]+/, '');

export interface LabelledNumber {
  readonly label: string;
  readonly number: string;
}

export interface FoundNumbers {
  readonly labelled: readonly LabelledNumber[];
  /** Numbers for which the line has no more labels. */
  readonly unlabelled: readonly string[];
}

/** Finds the phone numbers in a line, and assigns the labels of the line to them in order. */
export function findNumbers(card: CardText, line: string, country: CountryCode | undefined): FoundNumbers {
  // Extensions such as "/23" would become part of the number.
  const text = line.replace(/\/[1-9]+/g, '');
  const found = findPhoneNumbersInText(text, country);
  const [first, ...others] = found;
  if (!first) return { labelled: [], unlabelled: [] };
  card.markRecognized(line);
  if (others.length === 0) {
    const label = cleanLabel(text.slice(0, first.startsAt) + text.slice(first.endsAt));
    return { labelled: [{ label, number: toDialedNumber(first.number, country) }], unlabelled: [] };
  }
  const gaps = [0, ...found.map(({ endsAt }) => endsAt)].map((start, at) => text.slice(start, found[at]?.startsAt));
  const labels = gaps.map(cleanLabel).filter(Boolean);
  const numbers = found.map(({ number }) => toDialedNumber(number, country));
  return {
    labelled: numbers.flatMap((number, at) => (labels[at] ? [{ label: labels[at], number }] : [])),
    unlabelled: numbers.slice(labels.length),
  };
}

const kinds = [
  ['PhoneNumber', /phone|tel|work|office|direct|^[ptwod]/i],
  ['MobileNumber', /mobile|cell|^[mc]/i],
  ['FaxNumber', /fax|^f/i],
] as const;

/**
 * Assigns each number to the field that matches its label. Numbers without a known label go into the fields that are
 * still empty.
 */
export function sortNumbers({ fields }: CardText, { labelled, unlabelled }: FoundNumbers): void {
  const remainingNumbers = [...unlabelled];
  for (const { label, number } of labelled) {
    const kind = kinds.find(([, pattern]) => pattern.test(label))?.[0];
    if (kind) fields.set(kind, number);
    else remainingNumbers.push(number);
  }
  for (const kind of ['PhoneNumber', 'MobileNumber'] as const) {
    const number = fields.has(kind) ? undefined : remainingNumbers.shift();
    if (number) fields.set(kind, number);
  }
}
