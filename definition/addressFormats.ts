import type { PostalPart } from './objects/postalAddress.ts';
import { territories } from './territories.ts';

/** A part of an address as a country writes it. With a kind and a level, people choose it among the places there. */
export interface AddressPart {
  readonly AttributeName: PostalPart;
  readonly AttributeLabel: string;
  readonly MandatoryFlag: boolean;
  readonly GeographyType?: PlaceKind;
  readonly GeographyLevel?: number;
}

/** The level tells how small a place is. The country itself has level 1. */
export const placeLevels = { STATE: 2, CITY: 3, POSTAL_CODE: 4 } as const;

export type PlaceKind = keyof typeof placeLevels;

const written = (AttributeName: PostalPart, AttributeLabel: string, MandatoryFlag = false): AddressPart => ({
  AttributeName,
  AttributeLabel,
  MandatoryFlag,
});

const place = (kind: PlaceKind, part: AddressPart): AddressPart => ({
  ...part,
  GeographyType: kind,
  GeographyLevel: placeLevels[kind],
});

/** In the order of each country's letters. All others have no format of their own. */
export const addressFormats: Readonly<Record<string, readonly AddressPart[]>> = {
  IE: [
    written('Address1', 'Address', true),
    written('Address2', 'Address, second line'),
    place('CITY', written('City', 'Town', true)),
    place('STATE', written('State', 'County')),
    written('PostalCode', 'Eircode'),
  ],
  JP: [
    place('POSTAL_CODE', written('PostalCode', 'Postal code', true)),
    place('STATE', written('State', 'Prefecture', true)),
    place('CITY', written('City', 'City or ward', true)),
    written('Address1', 'District and block', true),
    written('Address2', 'Building'),
  ],
  US: [
    written('Address1', 'Street address', true),
    written('Address2', 'Suite or unit'),
    place('CITY', written('City', 'City', true)),
    place('STATE', written('State', 'State', true)),
    place('POSTAL_CODE', written('PostalCode', 'ZIP code', true)),
  ],
};

const usualOrder: readonly PostalPart[] = ['Address1', 'Address2', 'City', 'State', 'PostalCode'];

/** The company's own country goes without saying. */
const ownCountry = 'IE';

type Address = Readonly<Partial<Record<PostalPart | 'Country', unknown>>>;

/** An address as people write it on a letter: in one line, and with "<BR>" between its lines. */
export function formatAddress(address: Address) {
  const { Country } = address;
  const order = addressFormats[String(Country)]?.map(({ AttributeName }) => AttributeName) ?? usualOrder;
  const country = Country !== ownCountry && territories.find(({ code }) => code === Country)?.name;
  const lines = [...order.map((part) => address[part]), country].filter(Boolean);
  return { FormattedAddress: lines.join(', '), FormattedMultilineAddress: lines.join('<BR>') };
}
