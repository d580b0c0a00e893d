import { findByName } from '../findByName.ts';
import type { FindRecords, Records, UpdateOthers } from '../records.ts';
import type { Json, JsonObject } from '../route.ts';

/** Where a lead stores the address of its account, and the account's own attributes. */
export const leadAddress: Readonly<Record<string, string>> = {
  PrimaryContactAddress1: 'AddressLine1',
  PrimaryContactCity: 'City',
  PrimaryContactState: 'County',
  PrimaryContactCountry: 'Country',
};

/** Removes the address that a lead has from this account. The lead then gets the current address of its account. */
function renewLeadAddress(lead: JsonObject, account: JsonObject, find: FindRecords): void {
  const names = Object.entries(leadAddress);
  if (names.every(([name, source]) => (lead[name] ?? null) === (account[source] ?? null)))
    find('leads')?.storeDerived(lead, Object.fromEntries(names.map(([name]) => [name, null])));
}

/** When an account moves, its leads move too, except those with an address of their own. */
export const moveLeads: UpdateOthers = ({ before, after }, find) => {
  const account = find('accounts')?.get(String(after?.PartyId));
  if (!before || !account || Object.values(leadAddress).every((name) => account[name] === before[name])) return;
  for (const lead of find('leads')?.all ?? [])
    if (lead.CustomerId === account.PartyId) renewLeadAddress(lead, before, find);
};

/**
 * When a lead gets another account, it also gets that account's address. It keeps its address if the user has only typed
 * the name of another company, since the form still shows it then.
 */
export const moveLead: UpdateOthers = ({ before, after }, find) => {
  const lead = find('leads')?.get(String(after?.LeadId));
  const previous = find('accounts')?.get(String(before?.CustomerId));
  if (lead?.CustomerId && previous && lead.CustomerId !== previous.PartyId) renewLeadAddress(lead, previous, find);
};

/** Returns the number under which leads call a contact. */
export const findPhone = ({ WorkPhoneNumber, MobileNumber }: JsonObject): Json =>
  WorkPhoneNumber || MobileNumber || null;

const readDigits = (phone: Json | undefined) => String(phone ?? '').replace(/\D/g, '');

/**
 * Removes what a lead has copied from a contact, but not what users have typed. The lead then copies current details.
 */
function renewLeadDetails(lead: JsonObject, contact: JsonObject, leads?: Records): void {
  const phone = readDigits(findPhone(contact));
  // Leads can store the number in parts, but always have the complete one, too.
  const hasPhone = phone !== '' && readDigits(lead.PrimaryContactFormattedPhoneNumber) === phone;
  const hasEmail = contact.EmailAddress && lead.PrimaryContactEmailAddress === contact.EmailAddress;
  leads?.storeDerived(lead, {
    ...(hasPhone && {
      PrimaryContactPhoneCountryCode: null,
      PrimaryContactPhoneAreaCode: null,
      PrimaryContactPhoneNumber: null,
    }),
    ...(hasEmail && { PrimaryContactEmailAddress: null }),
  });
}

/** Updates the email address and phone number in the leads of a contact. */
export const updateLeadDetails: UpdateOthers = ({ before, after }, find) => {
  const isUnaffected = ['EmailAddress', 'WorkPhoneNumber', 'MobileNumber'].every(
    (name) => before?.[name] === after?.[name],
  );
  if (!before || isUnaffected) return;
  const leads = find('leads');
  for (const lead of leads?.all ?? [])
    if (lead.PrimaryContactId === before.PartyId) renewLeadDetails(lead, before, leads);
};

/** Replaces the email address and phone number of a lead that gets another contact. */
export const replaceLeadDetails: UpdateOthers = ({ before, after }, find) => {
  const [leads, contacts] = ['leads', 'contacts'].map(find);
  const lead = leads?.get(String(after?.LeadId));
  const previousContact = contacts?.get(String(before?.PrimaryContactId));
  // Without a key, the user may only have corrected the spelling of the name.
  const isReplaced = lead?.PrimaryContactId && lead.PrimaryContactId !== previousContact?.PartyId;
  if (isReplaced && previousContact) renewLeadDetails(lead, previousContact, leads);
};

/** Makes the user who opens a rejected lead again its owner, since rejected leads have none. */
export const takeReopenedLead: UpdateOthers = ({ before, after, author }, find) => {
  if (before?.StatusCode !== 'REJECTED' || !after || after.StatusCode === 'REJECTED' || after.OwnerId) return;
  const user = find('resources')?.all.find(({ PartyName }) => author && PartyName === author);
  if (user) find('leads')?.storeDerived(after, { OwnerId: user.PartyId ?? null });
};

/** Links a lead to the account and contact whose names the user has typed, if they exist. */
export const linkTypedParties: UpdateOthers = ({ after }, find) => {
  const [leads, accounts, contacts] = ['leads', 'accounts', 'contacts'].map(find);
  const lead = leads?.get(String(after?.LeadId));
  if (!lead || (lead.CustomerId && lead.PrimaryContactId)) return;
  const CustomerId =
    lead.CustomerId ?? findByName(accounts?.all, 'OrganizationName', lead.CustomerPartyName)?.PartyId ?? null;
  if (!CustomerId) return;
  const staff = contacts?.all.filter(({ AccountPartyId }) => AccountPartyId === CustomerId);
  const PrimaryContactId =
    lead.PrimaryContactId ?? findByName(staff, 'ContactName', lead.PrimaryContactPartyName)?.PartyId ?? null;
  leads?.storeDerived(lead, { CustomerId, PrimaryContactId });
};
