import { actions, type model, state } from 'vkcore';
import { FormattingService } from '../../../../shell/formatting/formattingService.ts';
import { itemsOf } from '../../../../templates/record.ts';
import { type EmailDetails, groupRecipients, type ThreadedEmail } from './email.ts';
import { toText } from './feedItem.ts';

const objectName = 'conversationMessages';

function toThreadedEmail(row: model.Row): ThreadedEmail {
  const values = row.currentValues;
  return {
    subject: toText(values.MessageTitle),
    content: FormattingService.getInstance().decodeBase64(toText(values.MessageContent)),
    sentDate: toText(values.SentDate),
    messageId: toText(values.MessageId),
    sender: toText(values.SenderPartyName),
    ...groupRecipients(itemsOf(values, 'recipients'), 'RecipientTypeCd', 'FreeFormAddress'),
  };
}

const newestFirst = (one: ThreadedEmail, other: ThreadedEmail) =>
  (Date.parse(other.sentDate) || 0) - (Date.parse(one.sentDate) || 0);

async function fetchOtherEmails({ parentId, email }: EmailDetails): Promise<readonly ThreadedEmail[]> {
  const query = { name: ['idBasedSearch'], params: { ConversationId: parentId } };
  // Each conversation has its own key. Otherwise, two requests at the same time could get each other's answer.
  const key = `${objectName}-of-${parentId}`;
  const page = await state.store.dispatch(actions.simpleFetchRemote(key, { objectName, type: 'detail', query }));
  if (!page) throw new Error('No server is available');
  return page.rows
    .map(toThreadedEmail)
    .filter(({ messageId }) => messageId !== email.messageId)
    .sort(newestFirst);
}

/** Fetches the other messages of a conversation once. After a failure, the next call tries again. */
export async function getThreadedEmails(details: EmailDetails): Promise<void> {
  const { hasThread, threadState, threads } = details;
  if (!hasThread || threadState.peek() === 'loading' || threadState.peek() === 'loaded') return;
  threadState.value = 'loading';
  try {
    threads.value = [...(await fetchOtherEmails(details))];
    threadState.value = 'loaded';
  } catch {
    // The core has already logged the error.
    threadState.value = 'failed';
  }
}
