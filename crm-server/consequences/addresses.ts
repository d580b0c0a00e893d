import { findTownPosition } from 'definition';
import type { UpdateOthers } from '../records.ts';
import type { JsonObject } from '../route.ts';

/**
 * Keeps a single main address, and copies it to its account or contact. The main address is the one that was marked
 * last, or the first one if none is marked.
 */
export const updateMainAddress =
  (resource: string): UpdateOthers =>
  ({ before, after }, find) => {
    const records = find(resource);
    if (!records || !after) return;
    const addressesOf = (record: JsonObject) => records.getItems(record, 'Address');
    const markedBefore = (before ? addressesOf(before) : []).filter(({ PrimaryFlag }) => PrimaryFlag);
    const marked = addressesOf(after).filter(({ PrimaryFlag }) => PrimaryFlag);
    const isNewlyMarked = ({ AddressId }: JsonObject) => markedBefore.every((other) => other.AddressId !== AddressId);
    const main = marked.find(isNewlyMarked) ?? marked[0] ?? addressesOf(after)[0];
    if (!main && (!before || addressesOf(before).length === 0)) return;
    const { Address1 = null, City = null, State = null, Country = null } = main ?? {};
    const copy = {
      ...(resource === 'accounts' && { AddressLine1: Address1, County: State, Country }),
      City,
      ...(City !== after.City && { GeoLocation: findTownPosition(String(City)) ?? null }),
    };
    const Address = addressesOf(after).map((each) => ({ ...each, PrimaryFlag: each === main }));
    records.storeDerived(after, { Address, ...copy });
  };

const placeFields = ['Address1', 'Address2', 'City', 'State', 'PostalCode', 'Country'];

/**
 * When an account's address is corrected, corrects the same address of its contacts. Their postal codes may differ,
 * since some countries have one for each door.
 */
export const moveContacts: UpdateOthers = ({ before, after }, find) => {
  const [accounts, contacts] = ['accounts', 'contacts'].map(find);
  if (!accounts || !contacts || !before || !after) return;
  const isSame = (one: JsonObject, other: JsonObject) =>
    placeFields.every((name) => name === 'PostalCode' || (one[name] ?? '') === (other[name] ?? ''));
  for (const address of accounts.getItems(after, 'Address')) {
    const previous = accounts.getItems(before, 'Address').find(({ AddressId }) => AddressId === address.AddressId);
    if (!previous || isSame(previous, address)) continue;
    const place = Object.fromEntries(placeFields.map((name) => [name, address[name] ?? null]));
    for (const contact of contacts.all.filter(({ AccountPartyId }) => AccountPartyId === after.PartyId)) {
      const addresses = contacts.getItems(contact, 'Address');
      const Address = addresses.map((each) => (isSame(each, previous) ? { ...each, ...place } : each));
      if (addresses.some((each) => isSame(each, previous))) contacts.update(contact, { Address });
    }
  }
};
