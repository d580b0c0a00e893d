import type { MessageRecord } from 'kxs/kxmessaging';
import { Translations } from 'kxs/kxtranslation';

export type MessageList = readonly MessageRecord[];

/** Creates the message that shows an error of a converter or validator to the user. */
export function createMessageFromError(error: unknown): MessageRecord {
  const { detail, summary } = messageOf(error);
  return { severity: 'error', detail: detail || summary || Translations.getTranslatedString('kx-converter.detail') };
}

function messageOf(error: unknown): { readonly detail?: string; readonly summary?: string } {
  if (typeof error !== 'object' || error === null) return typeof error === 'string' ? { detail: error } : {};
  const getMessage: unknown = Reflect.get(error, 'getMessage');
  const message: unknown = typeof getMessage === 'function' ? Reflect.apply(getMessage, error, []) : undefined;
  return typeof message === 'object' && message !== null
    ? { detail: textAt(message, 'detail'), summary: textAt(message, 'summary') }
    : { detail: textAt(error, 'message') };
}

function textAt(record: object, name: string): string {
  const text: unknown = Reflect.get(record, name);
  return typeof text === 'string' ? text : '';
}

/** Whether two lists contain the same message objects in the same order. */
export function isShallowEqual(first: MessageList, second: MessageList): boolean {
  return first === second || (first.length === second.length && first.every((message, at) => message === second[at]));
}
