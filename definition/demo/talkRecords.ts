/*
 * Writes the phone calls and emails of the known customers to the ledger. A conversation or call
 * is added first, and the key that the ledger returns links its messages or its wrap-up to it. Two
 * customers have scripted exchanges, and each of the others gets one call that matches its note.
 * Days are offsets from the calendar's today, so the exchanges stay recent whenever the data is
 * created.
 */
import { conversationMessages, conversations } from '../objects/conversations.ts';
import { interactions, wrapUps } from '../objects/interactions.ts';
import { mailNameOf, user } from './colleagues.ts';
import type { DemoContext, KnownCustomer } from './customerRecords.ts';
import { encodeText } from './encoding.ts';
import { numberOf } from './ledger.ts';

/**
 * One email of a conversation. Sender and recipient follow from `isInbound`, so they aren't stored
 * here.
 */
interface Mail {
  readonly day: number;
  readonly time: string;
  readonly text: string;
  /** True if the customer wrote the email. */
  readonly isInbound?: true;
}

/**
 * A call together with its outcome, which `addCall` splits into two records. Without a direction,
 * the call counts as outbound.
 */
interface Call {
  readonly subject: string;
  readonly day: number;
  readonly time: string;
  readonly outcome: string;
  readonly notes?: string;
  readonly direction?: 'CRV_WQP_INBOUND';
}

/** Adds a conversation with its emails, the oldest first. */
function addConversation(
  title: string,
  mails: readonly Mail[],
  knownCustomer: KnownCustomer,
  context: DemoContext,
): void {
  const { ledger, calendar, owner } = context;
  const { id, customer, mainContact, deals } = knownCustomer;
  // Only the first deal is linked. A customer without deals gets records without any opportunity
  // fields.
  const [deal] = deals;
  const references = {
    AccountPartyId: id,
    AccountPartyUniqueName: customer.name,
    AccountNumber: numberOf(id),
    ...(deal && { OpportunityId: deal.id, OpportunityName: deal.name, OpportunityNumber: numberOf(deal.id) }),
  };
  // The messages below need this key, so the conversation has to exist before them.
  const conversation = ledger.add(conversations, { Subject: title }, 'ConversationNumber');
  const userParty = {
    PartyId: owner.id,
    PartyName: owner.name,
    FreeFormAddress: `${mailNameOf(user)}@corvane.example`,
  };
  const customerParty = { PartyId: mainContact.id, PartyName: mainContact.name, FreeFormAddress: mainContact.email };
  // The ledger numbers records as they are added, so the caller's order of emails becomes the
  // order of their message numbers.
  for (const { day, time, text, isInbound } of mails) {
    const sent = calendar.at(day, time);
    // The direction decides three things that must agree: the type code, the sender's name and the
    // recipient, who is the user for inbound emails and the main contact otherwise.
    const message = {
      MessageTypeCd: isInbound ? 'CRV_WQP_INBOUND' : 'CRV_WQP_OUTBOUND',
      MessageTitle: title,
      MessageContent: encodeText(`<p>${text}</p>`),
      SentDate: sent,
      SenderPartyName: isInbound ? mainContact.name : owner.name,
      ConversationId: conversation,
      ...references,
      CreationDate: sent,
      LastUpdateDate: sent,
      recipients: [{ RecipientTypeCd: 'CRV_WQP_TO', ...(isInbound ? userParty : customerParty) }],
    };
    ledger.add(conversationMessages, message, 'MessageNumber');
  }
}

function addCall(
  { subject, day, time, outcome, notes, direction }: Call,
  knownCustomer: KnownCustomer,
  context: DemoContext,
) {
  const { ledger, calendar } = context;
  const { id, customer, mainContact, deals } = knownCustomer;
  const start = calendar.at(day, time);
  // Both records of a call carry the time at which it started.
  const dates = { CreationDate: start, LastUpdateDate: start };
  const people = {
    ContactPartyId: mainContact.id,
    ContactPartyUniqueName: mainContact.name,
    AccountPartyId: id,
    AccountPartyUniqueName: customer.name,
  };
  const InteractionId = ledger.add(interactions, {
    Subject: subject,
    StartTime: start,
    DirectionCd: direction ?? 'CRV_WQP_OUTBOUND',
    ChannelTypeCd: 'CRV_WQP_PHONE',
    ...people,
    ...(deals[0] && { OpportunityId: deals[0].id, OpportunityName: deals[0].name }),
    ...dates,
  });
  // The outcome is kept apart from the call and joined by InteractionId. `findLastContacts`
  // ignores a call that has no wrap-up, or one with NOT_REACHED.
  ledger.add(wrapUps, {
    InteractionId,
    ResolutionCd: outcome,
    ...(notes && { CallNotes: notes }),
    ...people,
    ...dates,
  });
}

/** Adds the call about which the account has a note. */
export const addNotedCall = (knownCustomer: KnownCustomer, context: DemoContext): void =>
  addCall(
    { subject: 'Delivery times', day: -knownCustomer.customer.daysSinceContact, time: '08:30', outcome: 'SPOKEN' },
    knownCustomer,
    context,
  );

/** Adds calls and emails between the user and the known customers. */
export function addConversations(customersByName: ReadonlyMap<string, KnownCustomer>, context: DemoContext): void {
  // These lookups depend on the exact names. If a name isn't in the map, its script is skipped
  // without an error.
  const creamery = customersByName.get('Ballymore Creamery');
  const coldStorage = customersByName.get('Kerrigan Cold Storage');
  if (creamery) {
    // The quoted €118,000 is also the catalogue price of the Tunnel freezer TF 40, so change both
    // together.
    const quote: readonly Mail[] = [
      {
        day: -4,
        time: '09:20',
        text: 'Could you quote the freezers alone? Finance needs it by Tuesday.',
        isInbound: true,
      },
      {
        day: -1,
        time: '11:05',
        text: 'Good morning Aoife, here is the quote without the heat recovery unit. It comes to €118,000.',
      },
      {
        day: -1,
        time: '16:42',
        text: 'Niamh, the new price works for us. Can the swap wait until Easter week? The night shift has to keep running.',
        isInbound: true,
      },
    ];
    addConversation('Revised quote', quote, creamery, context);
    addCall({ subject: 'Price of the freezers', day: -1, time: '10:48', outcome: 'SPOKEN' }, creamery, context);
  }
  if (coldStorage) {
    const notes = 'Ronan is away until Monday. His brother takes messages.';
    // These days are as long ago as the recommendation to call this customer says.
    addCall({ subject: 'Quote runs out', day: -41, time: '15:10', outcome: 'MESSAGE', notes }, coldStorage, context);
    // This email is a day older than the call, so the call remains the last contact. At 41 days,
    // it is past the 30 days after which a call is recommended.
    const question = {
      day: -42,
      time: '08:55',
      text: 'When does the quote for store 3 run out?',
      isInbound: true,
    } as const;
    addConversation('Store 3', [question], coldStorage, context);
  }
  // The scripted customers are excluded so that their own exchanges decide when they were last
  // contacted.
  for (const customer of customersByName.values())
    if (customer !== creamery && customer !== coldStorage) addNotedCall(customer, context);
}
