/**
 * Fields of the search service with a record's position, as "latitude,longitude". A deal has the position of its
 * customer.
 */
export const positionFields: Readonly<Record<string, string>> = {
  accounts: 'PrimaryAddress.GeoLocation',
  contacts: 'PrimaryAddress.GeoLocation',
  leads: 'GeoLocation',
  opportunities: 'CustomerAccount.PrimaryAddress.GeoLocation',
};
