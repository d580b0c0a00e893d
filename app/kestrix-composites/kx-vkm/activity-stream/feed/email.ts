import { type Observable, type ObservableArray, observable, observableArray } from 'kxs/kxobservable';
import type { Values } from '../../../../templates/record.ts';
import { Constants } from '../../../../vocabulary/index.ts';
import { contextOf, type FeedItem, type Payload, toText } from './feedItem.ts';

/** Addresses, joined by commas. */
interface Recipients {
  readonly recipients: string;
  readonly recipientsCc: string;
  readonly recipientsBcc: string;
}

/** One message of a conversation. */
export interface ThreadedEmail extends Recipients {
  readonly subject: string;
  /** Markup as its sender wrote it, which has to be cleaned before it is shown. */
  readonly content: string;
  readonly sentDate: string;
  readonly messageId: string;
  readonly sender: string;
}

/** "failed" until the user tries again. */
export type ThreadState = 'unread' | 'loading' | 'read' | 'failed';

/** The message that a feed tells of, and the conversation that it belongs to. */
export interface EmailDetails {
  readonly email: ThreadedEmail;
  /** The key of the conversation. */
  readonly parentId: string;
  /** Whether there are other messages to fetch. */
  readonly hasThread: boolean;
  /** The other messages, the newest first. */
  readonly threads: ObservableArray<ThreadedEmail>;
  readonly threadState: Observable<ThreadState>;
}

/** The feeds and the records spell the members differently: "recipientTypeCd" and "RecipientTypeCd". */
export function sortRecipients(items: readonly Values[], typeMember: string, addressMember: string): Recipients {
  const ofType = (type: string) =>
    items
      .filter((item) => item[typeMember] === type)
      .map((item) => toText(item[addressMember]))
      .join(',');
  return {
    recipients: ofType(Constants.EMAIL_TO),
    recipientsCc: ofType(Constants.EMAIL_CC),
    recipientsBcc: ofType(Constants.EMAIL_BCC),
  };
}

export function readEmail(item: FeedItem, payload: Payload): EmailDetails {
  const { parentId, totalCount } = contextOf(item);
  return {
    email: {
      subject: payload.read('MessageTitle'),
      content: payload.read('MessageContent', 'valueClob'),
      sentDate: payload.read('MessageSendDate', 'valueDateTime') || toText(item.published),
      messageId: toText(item.object.id),
      sender: payload.read('SenderPartyName'),
      ...sortRecipients(payload.recipients('Recipients'), 'recipientTypeCd', 'freeFormAddress'),
    },
    parentId: toText(parentId),
    hasThread: Number(totalCount) > 1,
    threads: observableArray<ThreadedEmail>([]),
    threadState: observable<ThreadState>('unread'),
  };
}
