/*
 * Describes, for each country, which parts an address has, as read-only records with the country
 * code as key. The parts are a child collection, so one record brings the whole layout of a
 * country.
 */
import { code, hiddenFlag, integer, text } from '../authoring/attributes.ts';
import { cardStyles } from '../authoring/card.ts';
import { objectType } from '../authoring/objectType.ts';
import { collection, resource } from '../authoring/resource.ts';

/**
 * AttributeName says which address attribute a part stands for, and AttributeLabel is the name
 * shown on the card. Whether the part is required depends on the country.
 */
const parts = collection({
  labels: ['Part', 'Parts'],
  key: 'PartId',
  attributes: {
    PartId: code('Id'),
    AttributeName: text('Attribute'),
    AttributeLabel: text('Name'),
    MandatoryFlag: hiddenFlag('Required'),
    GeographyType: code('Kind of place'),
    GeographyLevel: integer('Level of place'),
  },
  card: { style: cardStyles.plain, places: { primaryItem: 'AttributeLabel' } },
});

/** Parts of an address, by country. */
export const addressStyleFormats = objectType(
  resource('addressStyleFormats', {
    labels: ['Address format', 'Address formats'],
    key: 'CountryCode',
    attributes: { CountryCode: code('Country') },
    children: { AddressStyleFormatLayout: parts },
    isWritable: false,
  }),
  {
    id: 'AddressStyleFormat',
    icon: 'location_pin',
    display: ['CountryCode'],
    search: [],
    orders: ['CountryCode'],
    card: { style: cardStyles.plain, places: { primaryItem: 'CountryCode' } },
    isOnNavigator: false,
  },
);
