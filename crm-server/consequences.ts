import type { ResourceSeed } from './records.ts';
import { followSeries } from './series.ts';

/** Files a new message in the conversation that it names, or in one of its own. */
const fileMessage: NonNullable<ResourceSeed['follow']> = ({ before, after }, find) => {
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
  });
};

/** What a write brings about in other records, by the resource that it is of. */
export const consequences: Readonly<Record<string, ResourceSeed['follow']>> = {
  activities: followSeries,
  conversationMessages: fileMessage,
};
