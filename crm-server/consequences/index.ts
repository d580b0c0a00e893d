/*
 * Maps each written resource to the changes its write causes in other records. An entry receives
 * the write with the record before and after it, and `find`, which gives access to the stored
 * resources. Steps of one entry pass results on through the stored records, so their order counts:
 * a contact is released from its old account before its new account may appoint it.
 */
import type { UpdateOthers } from '../records.ts';
import { updateSeriesAppointments } from '../seriesAppointments.ts';
import { addOwner, ensureConversation, storeResponse, updateLastContact } from './activities.ts';
import { moveContacts, updateMainAddress } from './addresses.ts';
import { updateCopies } from './copies.ts';
import { moveProducts, updateDealTotals } from './deals.ts';
import {
  linkTypedParties,
  moveLead,
  moveLeads,
  replaceLeadDetails,
  takeReopenedLead,
  updateLeadDetails,
} from './leads.ts';
import {
  adoptMainContact,
  appointFirstContact,
  releaseMainContact,
  updateMainContactOfActivity,
  updateMainContactOfDeal,
} from './mainContact.ts';

/** Records who changed the next step of an account, for its feed. */
const recordNextStep: UpdateOthers = ({ before, after, author }, find) => {
  // New accounts, unchanged or cleared next steps and writes without an author leave no entry.
  // Changing "Call" to "Visit" is recorded, changing "Visit" to "" isn't.
  if (!before || !after?.NextStep || after.NextStep === before.NextStep || !author) return;
  const { PartyId = null, NextStep } = after;
  find('accountChanges')?.create({ AccountId: PartyId, AuthorName: author, NextStep });
};

/**
 * Every step gets the same `write`, which isn't renewed in between. Steps that need what earlier
 * ones have stored must look the record up with `find`, as `moveLeads` does. If a step throws, the
 * later ones don't run.
 */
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
    // Read after the main contact is updated, since that can change the stored activity. A new
    // activity is passed on in this state, not as it was written.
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
