import { findLastContacts } from 'definition';
import type { FindRecords, UpdateOthers } from '../records.ts';

/** Creates a conversation for a new message that doesn't belong to one. */
export const ensureConversation: UpdateOthers = ({ before, after }, find) => {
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
export const updateLastContact: UpdateOthers = ({ before, after }, find) => {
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

/** Adds the owner of a new activity to its colleagues. */
export const addOwner: UpdateOthers = ({ before, after }, find) => {
  const activities = find('activities');
  if (!activities || before || !after?.OwnerId) return;
  const { OwnerId } = after;
  const colleagues = activities.getItems(after, 'ActivityAssignee');
  if (colleagues.some(({ AssigneeId }) => AssigneeId === OwnerId)) return;
  const owner = { AssigneeId: OwnerId, PrimaryAssigneeFlag: 'Y', DismissFlag: false };
  activities.update(after, { ActivityAssignee: [...colleagues, owner] });
};

/** Stores a response to an invitation with the colleague who gave it, since others may respond differently. */
export const storeResponse: UpdateOthers = ({ before, after, author }, find) => {
  const activities = find('activities');
  const ResponseCode = after?.ResponseCode ?? null;
  const activity = activities?.get(String(after?.ActivityId));
  if (!activities || !before || !activity || author === activity.OwnerName) return;
  if (!ResponseCode || ResponseCode === before.ResponseCode) return;
  const colleagues = activities.getItems(activity, 'ActivityAssignee');
  const ActivityAssignee = colleagues.map((each) => (each.AssigneeName === author ? { ...each, ResponseCode } : each));
  activities.storeDerived(activity, { ActivityAssignee, ResponseCode: before.ResponseCode ?? null });
};
