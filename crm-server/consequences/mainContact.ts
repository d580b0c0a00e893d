import type { UpdateOthers } from '../records.ts';
import type { JsonObject } from '../route.ts';

/** Where a resource stores its contacts, and which of them is the main one. */
interface ContactList {
  readonly resource: string;
  readonly child: string;
  readonly key: string;
  readonly flag: string;
}

/**
 * Keeps the main contact of a record in sync with the mark in its list of contacts. If the main contact is removed from
 * the list, the record has none.
 */
const updateMainContact =
  ({ resource, child, key, flag }: ContactList): UpdateOthers =>
  ({ before, after }, find) => {
    const records = find(resource);
    const record = after && records?.get(String(after[records.keyName]));
    if (!records || !record) return;
    const [peopleBefore, people] = [before ? records.getItems(before, child) : [], records.getItems(record, child)];
    const isMarkedBefore = (person: JsonObject) =>
      peopleBefore.some((other) => other[flag] && String(other[key]) === String(person[key]));
    const isPrevious = (person: JsonObject) => String(person[key]) === String(record.PrimaryContactId);
    const marked = people.find((person) => person[flag] && !isMarkedBefore(person));
    const isChosen = (record.PrimaryContactId ?? null) !== (before?.PrimaryContactId ?? null);
    const isRemoved = peopleBefore.some(isPrevious) && !people.some(isPrevious);
    if (!isChosen && !marked && !isRemoved) return;
    const PrimaryContactId = (isChosen ? record.PrimaryContactId : marked?.[key]) ?? null;
    const isMain = (person: JsonObject) => String(person[key]) === String(PrimaryContactId);
    const missing = PrimaryContactId && !people.some(isMain) ? [{ [key]: PrimaryContactId, [flag]: true }] : [];
    records.update(record, {
      PrimaryContactId,
      [child]: [...people.map((person) => ({ ...person, [flag]: isMain(person) })), ...missing],
    });
  };

export const updateMainContactOfDeal = updateMainContact({
  resource: 'opportunities',
  child: 'OpportunityContact',
  key: 'PERPartyId',
  flag: 'PrimaryFlag',
});

export const updateMainContactOfActivity = updateMainContact({
  resource: 'activities',
  child: 'ActivityContact',
  key: 'ContactId',
  flag: 'PrimaryContactFlag',
});

/** Removes the main contact of an account when that person moves to another account. */
export const releaseMainContact: UpdateOthers = ({ before, after }, find) => {
  const accounts = find('accounts');
  const account = accounts?.get(String(before?.AccountPartyId));
  if (account && after && after.AccountPartyId !== account.PartyId && account.PrimaryContactPartyId === after.PartyId)
    accounts?.storeDerived(account, { PrimaryContactPartyId: null });
};

/** Makes the first contact of an account its main contact. */
export const appointFirstContact: UpdateOthers = ({ before, after }, find) => {
  const [accounts, contacts] = ['accounts', 'contacts'].map(find);
  const account = accounts?.get(String(after?.AccountPartyId));
  if (!account || account.PrimaryContactPartyId || before?.AccountPartyId === account.PartyId) return;
  const isOther = ({ PartyId, AccountPartyId }: JsonObject) =>
    AccountPartyId === account.PartyId && PartyId !== after?.PartyId;
  if (!contacts?.all.some(isOther)) accounts?.storeDerived(account, { PrimaryContactPartyId: after?.PartyId ?? null });
};

/** Adds the new main contact of an account to its contacts, unless that person belongs to another account. */
export const adoptMainContact: UpdateOthers = ({ before, after }, find) => {
  const { PartyId = null, PrimaryContactPartyId: key } = after ?? {};
  const contacts = find('contacts');
  const person = contacts?.get(String(key));
  if (person && !person.AccountPartyId && key !== before?.PrimaryContactPartyId)
    contacts?.update(person, { AccountPartyId: PartyId });
};
