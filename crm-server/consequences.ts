import { copiedValues, findLastContacts, findTownPosition, toCompanyCurrency } from 'definition';
import { findByName } from './findByName.ts';
import type { Records, ResourceSeed } from './records.ts';
import { isJsonObject, type Json, type JsonObject } from './route.ts';
import { updateSeriesAppointments } from './seriesAppointments.ts';

type UpdateOthers = NonNullable<ResourceSeed['updateOthers']>;
type FindRecords = (resource: string) => Records | undefined;

/** Creates a conversation for a new message that doesn't belong to one. */
const ensureConversation: UpdateOthers = ({ before, after }, find) => {
  const conversations = find('conversations');
  if (before || !after || after.ConversationId || !conversations) return;
  // The user who files a customer's message isn't its sender.
  const hasWrongSender =
    after.MessageTypeCd === 'CRV_WQP_INBOUND' &&
    find('resources')?.all.some(({ PartyName }) => PartyName === after.SenderPartyName);
  const conversation = conversations.create({ Subject: after.MessageTitle ?? null });
  const { ConversationId = null } = conversation;
  const ConversationNumber = String(ConversationId);
  conversations.update(conversation, { ConversationNumber });
  find('conversationMessages')?.update(after, {
    MessageNumber: String(after.MessageId),
    ConversationId,
    ConversationNumber,
    ...(hasWrongSender && { SenderPartyName: null }),
  });
};

/** Closes the recommendations to call a customer. */
function closeCallRecommendations(accountKey: string, find: FindRecords): void {
  const [recommendations, suggestions] = ['recommendations', 'salesSuggestions'].map(find);
  for (const each of recommendations?.all ?? []) {
    if (each.RecommendationSourceSubType === 'FOLLOW_UP' && String(each.ObjectId) === accountKey)
      recommendations?.update(each, { RecommendationFeedbackType: 'ACTED_ON' });
  }
  for (const each of suggestions?.all ?? []) {
    const isOpen = each.RecipientResponseCode === 'NEW' || each.RecipientResponseCode === 'VIEWED';
    if (isOpen && String(each.ParentObjectId) === accountKey)
      suggestions?.update(each, { RecipientResponseCode: 'ACTED_ON' });
  }
}

/** Updates the last contact of the accounts to which a changed call, email or activity belongs, or belonged before. */
const updateLastContact: UpdateOthers = ({ before, after }, find) => {
  const accounts = find('accounts');
  const lastContacts = findLastContacts((resource) => find(resource)?.all);
  const keys = [before, after].map((record) => String(record?.AccountId ?? record?.AccountPartyId));
  for (const key of new Set(keys)) {
    const account = accounts?.get(key);
    const LastContactDate = lastContacts.get(key) ?? '';
    const previous = account?.LastContactDate ?? '';
    if (!account || LastContactDate === previous) continue;
    accounts?.storeDerived(account, { LastContactDate: LastContactDate || null });
    if (LastContactDate > String(previous)) closeCallRecommendations(key, find);
  }
};

const productsOf = (deal: JsonObject | undefined): readonly JsonObject[] =>
  Array.isArray(deal?.ChildRevenue) ? deal.ChildRevenue.filter(isJsonObject) : [];

/** Moves the products that close with their deal when the deal's closing date changes. */
const moveProducts: UpdateOthers = ({ before, after }, find) => {
  const deals = find('opportunities');
  const deal = deals?.get(String(after?.OptyId));
  if (!before || !deal?.EffectiveDate || deal.EffectiveDate === before.EffectiveDate) return;
  const { EffectiveDate } = deal;
  const isMoved = (product: JsonObject) => product.EffectiveDate === before.EffectiveDate;
  const products = productsOf(deal).map((each) => (isMoved(each) ? { ...each, EffectiveDate } : each));
  deals?.storeDerived(deal, { ChildRevenue: products });
};

/** Updates the number of open deals of an account, and their total revenue in the company's currency. */
const updateDealTotals: UpdateOthers = ({ before, after }, find) => {
  const [accounts, deals] = ['accounts', 'opportunities'].map(find);
  for (const key of new Set([before?.TargetPartyId, after?.TargetPartyId].filter(Boolean).map(String))) {
    const account = accounts?.get(key);
    const openDeals = (deals?.all ?? []).filter(
      (deal) => deal.StatusCode === 'OPEN' && String(deal.TargetPartyId) === key,
    );
    const SumOfOpenOpportunitiesRevenue = openDeals.reduce(
      (sum, { Revenue, CurrencyCode }) => sum + toCompanyCurrency(Revenue, CurrencyCode),
      0,
    );
    if (account)
      accounts?.storeDerived(account, { NumberOfOpenOpportunities: openDeals.length, SumOfOpenOpportunitiesRevenue });
  }
};

/** Adds the owner of a new activity to its colleagues. */
const addOwner: UpdateOthers = ({ before, after }, find) => {
  const activities = find('activities');
  if (!activities || before || !after?.OwnerId) return;
  const { OwnerId } = after;
  const colleagues = activities.getItems(after, 'ActivityAssignee');
  if (colleagues.some(({ AssigneeId }) => AssigneeId === OwnerId)) return;
  const owner = { AssigneeId: OwnerId, PrimaryAssigneeFlag: 'Y', DismissFlag: false };
  activities.update(after, { ActivityAssignee: [...colleagues, owner] });
};

/** Stores a response to an invitation with the colleague who gave it, since others may respond differently. */
const storeResponse: UpdateOthers = ({ before, after, author }, find) => {
  const activities = find('activities');
  const ResponseCode = after?.ResponseCode ?? null;
  const activity = activities?.get(String(after?.ActivityId));
  if (!activities || !before || !activity || author === activity.OwnerName) return;
  if (!ResponseCode || ResponseCode === before.ResponseCode) return;
  const colleagues = activities.getItems(activity, 'ActivityAssignee');
  const ActivityAssignee = colleagues.map((each) => (each.AssigneeName === author ? { ...each, ResponseCode } : each));
  activities.storeDerived(activity, { ActivityAssignee, ResponseCode: before.ResponseCode ?? null });
};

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

const updateMainContactOfDeal = updateMainContact({
  resource: 'opportunities',
  child: 'OpportunityContact',
  key: 'PERPartyId',
  flag: 'PrimaryFlag',
});

const updateMainContactOfActivity = updateMainContact({
  resource: 'activities',
  child: 'ActivityContact',
  key: 'ContactId',
  flag: 'PrimaryContactFlag',
});

/**
 * Keeps a single main address, and copies it to its account or contact. The main address is the one that was marked
 * last, or the first one if none is marked.
 */
const updateMainAddress =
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
const moveContacts: UpdateOthers = ({ before, after }, find) => {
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
const moveLeads: UpdateOthers = ({ before, after }, find) => {
  const account = find('accounts')?.get(String(after?.PartyId));
  if (!before || !account || Object.values(leadAddress).every((name) => account[name] === before[name])) return;
  for (const lead of find('leads')?.all ?? [])
    if (lead.CustomerId === account.PartyId) renewLeadAddress(lead, before, find);
};

/**
 * When a lead gets another account, it also gets that account's address. It keeps its address if the user has only typed
 * the name of another company, since the form still shows it then.
 */
const moveLead: UpdateOthers = ({ before, after }, find) => {
  const lead = find('leads')?.get(String(after?.LeadId));
  const previous = find('accounts')?.get(String(before?.CustomerId));
  if (lead?.CustomerId && previous && lead.CustomerId !== previous.PartyId) renewLeadAddress(lead, previous, find);
};

const allCopies = copiedValues();

/** Resources that document the past. They keep the names of deleted people and companies. */
const logs: readonly string[] = ['interactions', 'wrapUps', 'conversationMessages', 'salesOrders'];

/**
 * When a record changes, updates the values that other records have copied from it, such as its name. When it's
 * deleted, removes the references to it.
 */
const updateCopies = (resource: string): UpdateOthers => {
  const copies = allCopies.filter(({ target }) => target.resource === resource);
  return ({ before, after }, find) => {
    if (!before) return;
    const records = find(resource);
    // Earlier consequences of the same write may have changed the record again.
    const current = after && records?.get(String(after[records.keyName]));
    for (const { resource: other, child, key, name, target } of copies) {
      const isUnaffected = current
        ? (current[target.name] ?? null) === (before[target.name] ?? null)
        : logs.includes(other);
      if (isUnaffected) continue;
      const others = find(other);
      const isReference = (values: JsonObject) => String(values[key]) === String(before[target.key]);
      for (const record of others?.all ?? []) {
        const items = child ? (others?.getItems(record, child) ?? []) : [record];
        if (!items.some(isReference)) continue;
        const withoutReference = child
          ? { [child]: items.filter((item) => !isReference(item)) }
          : { [key]: null, [name]: null };
        others?.storeDerived(record, current ? {} : withoutReference);
      }
    }
  };
};

/** Returns the number under which leads call a contact. */
export const findPhone = ({ WorkPhoneNumber, MobileNumber }: JsonObject): Json =>
  WorkPhoneNumber || MobileNumber || null;

/**
 * Removes what a lead has copied from a contact, but not what users have typed. The lead then copies current details.
 */
function renewLeadDetails(lead: JsonObject, contact: JsonObject, leads?: Records): void {
  const copies = { PrimaryContactPhoneNumber: findPhone(contact), PrimaryContactEmailAddress: contact.EmailAddress };
  const outdated = Object.entries(copies).filter(([name, value]) => value && lead[name] === value);
  leads?.storeDerived(lead, Object.fromEntries(outdated.map(([name]) => [name, null])));
}

/** Updates the email address and phone number in the leads of a contact. */
const updateLeadDetails: UpdateOthers = ({ before, after }, find) => {
  const isUnaffected = ['EmailAddress', 'WorkPhoneNumber', 'MobileNumber'].every(
    (name) => before?.[name] === after?.[name],
  );
  if (!before || isUnaffected) return;
  const leads = find('leads');
  for (const lead of leads?.all ?? [])
    if (lead.PrimaryContactId === before.PartyId) renewLeadDetails(lead, before, leads);
};

/** Replaces the email address and phone number of a lead that gets another contact. */
const replaceLeadDetails: UpdateOthers = ({ before, after }, find) => {
  const [leads, contacts] = ['leads', 'contacts'].map(find);
  const lead = leads?.get(String(after?.LeadId));
  const previousContact = contacts?.get(String(before?.PrimaryContactId));
  // Without a key, the user may only have corrected the spelling of the name.
  const isReplaced = lead?.PrimaryContactId && lead.PrimaryContactId !== previousContact?.PartyId;
  if (isReplaced && previousContact) renewLeadDetails(lead, previousContact, leads);
};

/** Makes the user who opens a rejected lead again its owner, since rejected leads have none. */
const takeReopenedLead: UpdateOthers = ({ before, after, author }, find) => {
  if (before?.StatusCode !== 'REJECTED' || !after || after.StatusCode === 'REJECTED' || after.OwnerId) return;
  const user = find('resources')?.all.find(({ PartyName }) => author && PartyName === author);
  if (user) find('leads')?.storeDerived(after, { OwnerId: user.PartyId ?? null });
};

/** Links a lead to the account and contact whose names the user has typed, if they exist. */
const linkTypedParties: UpdateOthers = ({ after }, find) => {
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

/** Removes the main contact of an account when that person moves to another account. */
const releaseMainContact: UpdateOthers = ({ before, after }, find) => {
  const accounts = find('accounts');
  const account = accounts?.get(String(before?.AccountPartyId));
  if (account && after && after.AccountPartyId !== account.PartyId && account.PrimaryContactPartyId === after.PartyId)
    accounts?.storeDerived(account, { PrimaryContactPartyId: null });
};

/** Makes the first contact of an account its main contact. */
const appointFirstContact: UpdateOthers = ({ before, after }, find) => {
  const [accounts, contacts] = ['accounts', 'contacts'].map(find);
  const account = accounts?.get(String(after?.AccountPartyId));
  if (!account || account.PrimaryContactPartyId || before?.AccountPartyId === account.PartyId) return;
  const isOther = ({ PartyId, AccountPartyId }: JsonObject) =>
    AccountPartyId === account.PartyId && PartyId !== after?.PartyId;
  if (!contacts?.all.some(isOther)) accounts?.storeDerived(account, { PrimaryContactPartyId: after?.PartyId ?? null });
};

/** Adds the new main contact of an account to its contacts, unless that person belongs to another account. */
const adoptMainContact: UpdateOthers = ({ before, after }, find) => {
  const { PartyId = null, PrimaryContactPartyId: key } = after ?? {};
  const contacts = find('contacts');
  const person = contacts?.get(String(key));
  if (person && !person.AccountPartyId && key !== before?.PrimaryContactPartyId)
    contacts?.update(person, { AccountPartyId: PartyId });
};

/** Records who changed the next step of an account, for its feed. */
const recordNextStep: UpdateOthers = ({ before, after, author }, find) => {
  if (!before || !after?.NextStep || after.NextStep === before.NextStep || !author) return;
  const { PartyId = null, NextStep } = after;
  find('accountChanges')?.create({ AccountId: PartyId, AuthorName: author, NextStep });
};

const inOrder =
  (...updates: readonly UpdateOthers[]): UpdateOthers =>
  (write, find) => {
    for (const update of updates) update(write, find);
  };

/** Changes that a write causes in other records, by the written resource. */
export const consequences: Readonly<Record<string, UpdateOthers>> = {
  accounts: inOrder(
    updateMainAddress('accounts'),
    moveContacts,
    moveLeads,
    updateCopies('accounts'),
    adoptMainContact,
    recordNextStep,
  ),
  contacts: inOrder(
    updateMainAddress('contacts'),
    updateLeadDetails,
    updateCopies('contacts'),
    releaseMainContact,
    appointFirstContact,
  ),
  leads: inOrder(takeReopenedLead, replaceLeadDetails, linkTypedParties, moveLead, updateCopies('leads')),
  activities(write, find) {
    addOwner(write, find);
    updateMainContactOfActivity(write, find);
    const current = find('activities')?.get(String(write.after?.ActivityId));
    // Changed participants of a series have already reached its appointments.
    updateSeriesAppointments(write.before || !current ? write : { after: current }, find);
    storeResponse(write, find);
    updateCopies('activities')(write, find);
    updateLastContact(write, find);
  },
  conversationMessages: inOrder(ensureConversation, updateLastContact),
  interactions: inOrder(updateCopies('interactions'), updateLastContact),
  wrapUps: updateLastContact,
  opportunities: inOrder(updateDealTotals, updateMainContactOfDeal, updateCopies('opportunities'), moveProducts),
};
