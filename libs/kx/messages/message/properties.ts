/*
 * Declares the public interface of the message element: its properties, events, methods and slots.
 * The types for the view model and for the DOM are derived from this one declaration, so a change
 * here reaches them too.
 */
import { type ElementOf, element, type PropertiesOf } from '../../elements/element.ts';
import { either, number, record, string, type ValueOf } from '../../elements/property.ts';
import type { MessageItem } from './item.ts';
import type { MessageViewModel } from './viewModel.ts';

/**
 * The keys must match the results of `severityOf`, because the view model looks up `categories` by
 * them. Fatal errors have a text of their own, although they're styled like other errors.
 */
const severities = { fatal: string, error: string, warning: string, info: string, confirmation: string };
const translations = record({ labelCloseIcon: string, categories: record(severities) });

export const kxMessage = element(
  'kx-message',
  {
    message: record({
      severity: either(string, number),
      summary: string,
      detail: string,
      timestamp: string,
      icon: string,
      category: string,
      autoTimeout: either(string, number),
      closeAffordance: string,
      sound: string,
    })
      .as<MessageItem>()
      .or({}),
    /** The category "none" hides the message's category. */
    displayOptions: record({ category: string }).or({}),
    translations: translations.or({}),
  },
  { events: ['kxBeforeOpen', 'kxOpen', 'kxClose'], methods: ['close'], slots: ['detail'] },
);

export type MessageProperties = PropertiesOf<typeof kxMessage>;
export type MessageTranslations = ValueOf<typeof translations>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-message': ElementOf<typeof kxMessage, MessageViewModel>;
  }
}
