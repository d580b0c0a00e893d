import type { PostalPart } from './objects/postalAddress.ts';
import { territories } from './territories.ts';

/** A part of an address in a country's format. If it has a type and a level, users choose from a list of places. */
export interface AddressPart {
  readonly AttributeName: PostalPart;
  readonly AttributeLabel: string;
  readonly MandatoryFlag: boolean;
  readonly GeographyType?: PlaceKind;
  readonly GeographyLevel?: number;
}

/** Levels of places, from large to small. The country has level 1. */
export const placeLevels = { STATE: 2, CITY: 3, POSTAL_CODE: 4 } as const;

export type PlaceKind = keyof typeof placeLevels;

const textPart = (AttributeName: PostalPart, AttributeLabel: string, MandatoryFlag = false): AddressPart => ({
  AttributeName,
  AttributeLabel,
  MandatoryFlag,
});

const placePart = (kind: PlaceKind, part: AddressPart): AddressPart => ({
  ...part,
  GeographyType: kind,
  GeographyLevel: placeLevels[kind],
});

const germanFormat = [
  textPart('Address1', 'Street and number', true),
  textPart('Address2', 'Address line 2'),
  textPart('PostalCode', 'Postal code', true),
  textPart('City', 'Town', true),
];

/**
 * Formats by country, with the parts in the order in which they are written on a letter. Other countries have no
 * format.
 */
export const addressFormats: Readonly<Record<string, readonly AddressPart[]>> = {
  AT: germanFormat,
  CH: germanFormat,
  DE: germanFormat,
  GB: [
    textPart('Address1', 'Address line 1', true),
    textPart('Address2', 'Address line 2'),
    textPart('City', 'Town', true),
    textPart('State', 'County'),
    textPart('PostalCode', 'Postcode', true),
  ],
  IE: [
    textPart('Address1', 'Address line 1', true),
    textPart('Address2', 'Address line 2'),
    placePart('CITY', textPart('City', 'Town', true)),
    placePart('STATE', textPart('State', 'County')),
    textPart('PostalCode', 'Eircode'),
  ],
  JP: [
    placePart('POSTAL_CODE', textPart('PostalCode', 'Postal code', true)),
    placePart('STATE', textPart('State', 'Prefecture', true)),
    placePart('CITY', textPart('City', 'City or ward', true)),
    textPart('Address1', 'District and block', true),
    textPart('Address2', 'Building'),
  ],
  US: [
    textPart('Address1', 'Street address', true),
    textPart('Address2', 'Suite or unit'),
    placePart('CITY', textPart('City', 'City', true)),
    placePart('STATE', textPart('State', 'State', true)),
    placePart('POSTAL_CODE', textPart('PostalCode', 'ZIP code', true)),
  ],
};

const usualOrder: readonly PostalPart[] = ['Address1', 'Address2', 'City', 'State', 'PostalCode'];

/** Countries that write the postal code before the town, on the same line. */
const codeFirst = new Set('AT BE CH CZ DE DK EE ES FI FR GR HR HU IT LT LU NL NO PL PT SE SI SK'.split(' '));

/** Addresses in this country don't contain the country's name. */
const ownCountry = 'IE';

type Address = Readonly<Partial<Record<PostalPart | 'Country', unknown>>>;

/** Formats an address in the usual order of its country: as one line, and with "<BR>" between lines. */
export function formatAddress(address: Address) {
  const { Country, Address1, Address2, PostalCode, City, State } = address;
  const order = addressFormats[String(Country)]?.map(({ AttributeName }) => AttributeName) ?? usualOrder;
  const country = Country !== ownCountry && territories.find(({ code }) => code === Country)?.name;
  const join = (...words: readonly unknown[]) => words.filter(Boolean).join(' ');
  const parts = codeFirst.has(String(Country))
    ? [Address1, Address2, join(PostalCode, City), State]
    : Country === 'US'
      ? [Address1, Address2, City, join(State, PostalCode)]
      : order.map((part) => address[part]);
  const lines = [...parts, country].filter(Boolean);
  return { FormattedAddress: lines.join(', '), FormattedMultilineAddress: lines.join('<BR>') };
}
