import { relatedNames, toCompanyCurrency } from 'definition';
import type { Records, ResourceSeed, Write } from './records.ts';
import { isJsonObject, type Json, type JsonObject } from './route.ts';
import { updateSeriesAppointments } from './seriesAppointments.ts';

type UpdateOthers = NonNullable<ResourceSeed['updateOthers']>;
type FindRecords = (resource: string) => Records | undefined;

/** Creates a conversation for a new message that doesn't belong to one. */
const ensureConversation: UpdateOthers = ({ before, after }, find) => {
  const conversations = find('conversations');
  if (before || !after || after.ConversationId || !conversations) return;
  const conversation = conversations.create({ Subject: after.MessageTitle ?? null });
  const { ConversationId = null } = conversation;
  const ConversationNumber = String(ConversationId);
  conversations.update(conversation, { ConversationNumber });
  find('conversationMessages')?.update(after, {
    MessageNumber: String(after.MessageId),
    ConversationId,
    ConversationNumber,
    // The user who files a customer's message isn't its sender.
    ...(after.MessageTypeCd === 'CRV_WQP_INBOUND' && { SenderPartyName: null }),
  });
};

/**
 * Returns the time of a call. For an all-day call, returns a time that is on that day in every time zone from Hawaii to
 * New Zealand.
 */
function findCallTime({ ActivityStartDate: start = null, ActivityEndDate: end = null }: JsonObject): Json {
  const isWholeDay = /T00:00:00/.test(String(start)) && /T23:59:59/.test(String(end));
  if (!isWholeDay) return start;
  const moment = new Date(`${String(start).slice(0, 10)}T10:00:00Z`);
  // In the easternmost time zone, UTC+14, the day begins 24 hours before this moment.
  const hasBegun = moment.getTime() - Date.now() < 24 * 3_600_000;
  return new Date(hasBegun ? Math.min(moment.getTime(), Date.now()) : moment).toISOString();
}

/** Updates the last contact with a customer, and closes recommendations to call them. */
function recordContact(accountKey: Json | undefined, time: Json | undefined, find: FindRecords): void {
  const [accounts, recommendations, suggestions] = ['accounts', 'recommendations', 'salesSuggestions'].map(find);
  const account = accounts?.get(String(accountKey));
  const moment = new Date(String(time ?? ''));
  // Planned activities haven't taken place yet.
  const isPast = moment.getTime() < new Date().setUTCHours(24, 0, 0, 0);
  if (!accounts || !account || !isPast) return;
  const LastContactDate = `${moment.toISOString().slice(0, 19)}+00:00`;
  if (LastContactDate > String(account.LastContactDate ?? '')) accounts.storeDerived(account, { LastContactDate });
  for (const each of recommendations?.all ?? []) {
    const isCallRecommendation =
      each.RecommendationSourceSubType === 'FOLLOW_UP' && String(each.ObjectId) === String(accountKey);
    if (isCallRecommendation) recommendations?.update(each, { RecommendationFeedbackType: 'ACTED_ON' });
  }
  for (const each of suggestions?.all ?? []) {
    const isOpen = each.RecipientResponseCode === 'NEW' || each.RecipientResponseCode === 'VIEWED';
    if (isOpen && String(each.ParentObjectId) === String(accountKey))
      suggestions?.update(each, { RecipientResponseCode: 'ACTED_ON' });
  }
}

const productsOf = (deal: JsonObject | undefined): readonly JsonObject[] =>
  Array.isArray(deal?.ChildRevenue) ? deal.ChildRevenue.filter(isJsonObject) : [];

const roundToCents = (amount: number) => Math.round(amount * 100) / 100;

const sumProducts = (deal: JsonObject | undefined): number =>
  roundToCents(productsOf(deal).reduce((sum, { RevnAmount }) => sum + (Number(RevnAmount) || 0), 0));

/**
 * Updates a deal's revenue when the total of its products changes. Does nothing if the user has set the revenue in the
 * same write.
 */
const updateRevenue: UpdateOthers = ({ before, after }, find) => {
  const isSetByUser = before ? before.Revenue !== after?.Revenue : Boolean(after?.Revenue);
  if (!after || isSetByUser) return;
  const [oldSum, newSum] = [sumProducts(before), sumProducts(after)];
  if (newSum === oldSum) return;
  const revenue = Number(after.Revenue) || 0;
  // A higher revenue than that of the products is an estimate for all of them, such as the budget of a converted lead.
  const isEstimate = revenue > oldSum;
  const Revenue = isEstimate ? Math.max(revenue, newSum) : Math.max(0, roundToCents(revenue + newSum - oldSum));
  if (Revenue !== revenue) find('opportunities')?.update(after, { Revenue });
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

/**
 * Adds the owner of a new activity to its colleagues, and its main contact to its contacts. Another main contact replaces
 * the previous one, unless both already take part.
 */
function updateParticipants({ before, after }: Write, find: FindRecords): JsonObject | undefined {
  const activities = find('activities');
  if (!activities || !after) return after;
  const { OwnerId, PrimaryContactId = null } = after;
  const colleagues = activities.getItems(after, 'ActivityAssignee');
  const isOwnerMissing = !before && OwnerId && colleagues.every(({ AssigneeId }) => AssigneeId !== OwnerId);
  const owner = { AssigneeId: OwnerId ?? null, PrimaryAssigneeFlag: 'Y', DismissFlag: false };
  const emailOf = (contactId: Json | undefined) => find('contacts')?.get(String(contactId))?.EmailAddress ?? null;

  const people = activities.getItems(after, 'ActivityContact');
  const previousContactId = before?.PrimaryContactId ?? null;
  const isNewContact = PrimaryContactId !== previousContactId;
  const isContactMissing = PrimaryContactId && people.every(({ ContactId }) => ContactId !== PrimaryContactId);
  const replaced = people.find(({ ContactId }) => ContactId === previousContactId);
  if (isNewContact && replaced && (isContactMissing || !PrimaryContactId))
    activities.deleteItem(after, 'ActivityContact', replaced);
  const contact = { ContactId: PrimaryContactId, ContactEmail: emailOf(PrimaryContactId), PrimaryContactFlag: true };
  if (people.some(({ ContactId, ContactEmail }) => ContactId && ContactEmail === undefined)) {
    const ActivityContact = activities
      .getItems(activities.get(String(after.ActivityId)) ?? after, 'ActivityContact')
      .map((person) => ({ ...person, ContactEmail: person.ContactEmail ?? emailOf(person.ContactId) }));
    activities.storeDerived(activities.get(String(after.ActivityId)) ?? after, { ActivityContact });
  }
  const current = activities.get(String(after.ActivityId)) ?? after;
  if (!isOwnerMissing && !(isNewContact && isContactMissing)) return current;
  return activities.update(current, {
    ...(isOwnerMissing && { ActivityAssignee: [...colleagues, owner] }),
    ...(isNewContact && isContactMissing && { ActivityContact: [contact] }),
  });
}

const toPersonKey = ({ PERPartyId }: JsonObject) => String(PERPartyId);

/**
 * Keeps a deal's main contact in sync with the mark in its list of contacts. If the main contact is removed from the
 * list, the deal has none.
 */
const updateMainContact: UpdateOthers = ({ before, after }, find) => {
  const deals = find('opportunities');
  const deal = deals?.get(String(after?.OptyId));
  if (!deals || !deal) return;
  const peopleOf = (record: JsonObject) => deals.getItems(record, 'OpportunityContact');
  const markedBefore = (before ? peopleOf(before) : []).filter(({ PrimaryFlag }) => PrimaryFlag).map(toPersonKey);
  const marked = peopleOf(deal).find((person) => person.PrimaryFlag && !markedBefore.includes(toPersonKey(person)));
  const isChosen = (deal.PrimaryContactId ?? null) !== (before?.PrimaryContactId ?? null);
  const isRemoved = markedBefore.some((key) => peopleOf(deal).every((person) => toPersonKey(person) !== key));
  if (!isChosen && !marked && !isRemoved) return;
  const PrimaryContactId = (isChosen ? deal.PrimaryContactId : marked?.PERPartyId) ?? null;
  const isMain = (person: JsonObject) => toPersonKey(person) === String(PrimaryContactId);
  const people = peopleOf(deal).map((person) => ({ ...person, PrimaryFlag: isMain(person) }));
  const missing = PrimaryContactId && !people.some(isMain) ? [{ PERPartyId: PrimaryContactId, PrimaryFlag: true }] : [];
  deals.update(deal, { PrimaryContactId, OpportunityContact: [...people, ...missing] });
};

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
    if (!main) return;
    const { Address1 = null, City = null, State = null, Country = null } = main;
    const copy = resource === 'accounts' ? { AddressLine1: Address1, City, County: State, Country } : { City };
    const Address = addressesOf(after).map((each) => ({ ...each, PrimaryFlag: each.AddressId === main.AddressId }));
    records.storeDerived(after, { Address, ...copy });
  };

const allRelatedNames = relatedNames();

/** When a record is renamed, updates its name in all records that refer to it. */
const updateCopiedNames = (resource: string): UpdateOthers => {
  const copies = allRelatedNames.filter(({ target }) => target.resource === resource);
  return ({ before, after }, find) => {
    if (!before || !after) return;
    for (const { resource: other, child, key, name, target } of copies) {
      const newName = after[target.name] ?? null;
      if (newName === (before[target.name] ?? null)) continue;
      const isReference = (values: JsonObject) => String(values[key]) === String(after[target.key]);
      const records = find(other);
      for (const record of records?.all ?? []) {
        const items = child ? records?.getItems(record, child) : undefined;
        if (child && items?.some(isReference)) {
          const renamed = items.map((item) => (isReference(item) ? { ...item, [name]: newName } : item));
          records?.storeDerived(record, { [child]: renamed });
        } else if (!child && isReference(record)) {
          records?.storeDerived(record, { [name]: newName });
        }
      }
    }
  };
};

/** Copies a contact's name and email address to the account and the activities that have it as their contact. */
const updateContactCopies: UpdateOthers = ({ before, after }, find) => {
  const { PartyId, ContactName = null, EmailAddress = null } = { ...before, ...after };
  const copied = ['ContactName', 'EmailAddress', 'AccountPartyId'];
  if (!before || (after && copied.every((name) => after[name] === before[name]))) return;
  const [accounts, activities] = ['accounts', 'activities'].map(find);
  for (const account of accounts?.all.filter((each) => each.PrimaryContactPartyId === PartyId) ?? []) {
    const worksThere = after?.AccountPartyId === account.PartyId;
    accounts?.storeDerived(account, {
      PrimaryContactPartyId: worksThere ? (PartyId ?? null) : null,
      PrimaryContactName: worksThere ? ContactName : null,
      PrimaryContactEmail: worksThere ? EmailAddress : null,
    });
  }
  for (const activity of activities?.all ?? []) {
    const people = activities?.getItems(activity, 'ActivityContact') ?? [];
    if (!people.some(({ ContactId }) => ContactId === PartyId)) continue;
    const ActivityContact = people.map((person) =>
      person.ContactId === PartyId ? { ...person, ContactEmail: EmailAddress } : person,
    );
    activities?.storeDerived(activity, { ActivityContact });
  }
};

const inOrder =
  (...updates: readonly UpdateOthers[]): UpdateOthers =>
  (write, find) => {
    for (const update of updates) update(write, find);
  };

/** Changes that a write causes in other records, by the written resource. */
export const consequences: Readonly<Record<string, UpdateOthers>> = {
  accounts: inOrder(updateMainAddress('accounts'), updateCopiedNames('accounts')),
  contacts: inOrder(updateMainAddress('contacts'), updateCopiedNames('contacts'), updateContactCopies),
  leads: updateCopiedNames('leads'),
  activities(write, find) {
    const current = updateParticipants(write, find);
    // Changed participants of a series have already reached its appointments.
    updateSeriesAppointments(write.before || !current ? write : { after: current }, find);
    const { before, after } = write;
    if (!before && after?.ActivityFunctionCode === 'CALLREPORT')
      recordContact(after.AccountId, findCallTime(after), find);
  },
  conversationMessages(write, find) {
    ensureConversation(write, find);
    if (!write.before) recordContact(write.after?.AccountPartyId, write.after?.SentDate, find);
  },
  interactions({ before, after }, find) {
    if (!before) recordContact(after?.AccountPartyId, after?.StartTime, find);
  },
  opportunities: inOrder(updateRevenue, updateDealTotals, updateMainContact, updateCopiedNames('opportunities')),
};
