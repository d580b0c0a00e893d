import type { SeverityType } from '../../locale/message.ts';
import type { MessageItem } from './item.ts';

export interface MessageTranslations {
  readonly labelCloseIcon?: string;
  readonly categories?: Partial<Record<SeverityType, string>>;
}

/** The properties of `kx-message`. */
export interface MessageProperties {
  readonly message: MessageItem;
  /** With the category "none" a message does not say what kind it is. */
  readonly displayOptions: { readonly category?: string };
  readonly translations: MessageTranslations;
}
