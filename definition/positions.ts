/** The search fields that tell where records are on the map: "latitude,longitude". A deal is where its customer is. */
export const positionFields: Readonly<Record<string, string>> = {
  accounts: 'PrimaryAddress.GeoLocation',
  contacts: 'PrimaryAddress.GeoLocation',
  leads: 'GeoLocation',
  opportunities: 'CustomerAccount.PrimaryAddress.GeoLocation',
};
