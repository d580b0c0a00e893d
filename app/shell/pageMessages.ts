import type { MessageItem } from 'kxs/kxmessage';
import { type ObservableArray, observableArray } from 'kxs/kxobservable';
import { Runtime } from 'vkcore';

/** A message at the top of the page. What it says stands in `detail`, and is shown as text. */
export interface PageMessage extends MessageItem {
  /** Tells of something that the user did, with a check mark. */
  readonly isToastBanner?: boolean;
  readonly showButton?: boolean;
  readonly buttonLabel?: string;
  /** When the button is pressed. */
  callback?(): void;
}

/** What the message area of the page shows. Whoever has something to tell adds it to the items. */
export class PageMessages {
  readonly items: ObservableArray<PageMessage> = observableArray<PageMessage>([]);

  static getInstance(): PageMessages {
    return Runtime.current.get(PageMessages);
  }
}
