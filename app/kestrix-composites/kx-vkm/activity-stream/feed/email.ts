import { type Observable, type ObservableArray, observable, observableArray } from 'kxs/kxobservable';
import type { Values } from '../../../../templates/record.ts';
import { Constants } from '../../../../vocabulary/index.ts';
import { contextOf, type FeedItem, type Payload, toText } from './feedItem.ts';

/** Comma-separated addresses. */
interface Recipients {
  readonly recipients: string;
  readonly recipientsCc: string;
  readonly recipientsBcc: string;
}

/** One message of a conversation. */
export interface ThreadedEmail extends Recipients {
  readonly subject: string;
  /** The sender's original markup, which must be sanitized before it's shown. */
  readonly content: string;
  readonly sentDate: string;
  readonly messageId: string;
  readonly sender: string;
}

export type ThreadState = 'notLoaded' | 'loading' | 'loaded' | 'failed';

/** An email in a feed, and its conversation. */
export interface EmailDetails {
  readonly email: ThreadedEmail;
  /** Key of the conversation. */
  readonly parentId: string;
  /** Whether the conversation has other messages. */
  readonly hasThread: boolean;
  /** The other messages, newest first. */
  readonly threads: ObservableArray<ThreadedEmail>;
  readonly threadState: Observable<ThreadState>;
}

/**
 * Groups addresses by the type of their recipient. The names of the members are parameters, since feeds and records
 * spell them differently: "recipientTypeCd" and "RecipientTypeCd".
 */
export function groupRecipients(items: readonly Values[], typeMember: string, addressMember: string): Recipients {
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
      ...groupRecipients(payload.recipients('Recipients'), 'recipientTypeCd', 'freeFormAddress'),
    },
    parentId: toText(parentId),
    hasThread: Number(totalCount) > 1,
    threads: observableArray<ThreadedEmail>([]),
    threadState: observable<ThreadState>('notLoaded'),
  };
}
