import { text } from '../authoring/attributes.ts';

/** Returns all parts of an address except for the country. Each country's format selects the ones that it uses. */
export const postalAddress = () => ({
  Address1: text('Address line 1', { mandatory: true }),
  Address2: text('Address line 2'),
  City: text('Town', { mandatory: true }),
  State: text('State or county'),
  PostalCode: text('Postal code'),
});

export type PostalPart = keyof ReturnType<typeof postalAddress>;
