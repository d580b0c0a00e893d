/*
 * Creates, copies and compares lists of messages, and derives a control's validity from them. An
 * error passes through `recordsOf`, which reduces it to plain records, and then `messagesOfError`
 * fills in missing texts and creates `ComponentMessage` objects. That class marks a message as the
 * control's own, whereas copies of the application's messages are plain `Message` objects. The
 * functions keep no state and return new lists instead of changing the given ones.
 */
import { Translations } from '../../kernel/l10n/translations.ts';
import { ConverterError, ValidatorError } from '../../locale/errors.ts';
import { ComponentMessage, Message, type MessageDisplay, type MessageRecord } from '../../locale/message.ts';
import type { ValidState } from '../editableValue/editableValueOptions.ts';

export type MessageList = readonly MessageRecord[];

/** Copies messages of the application, so that the control never holds objects of the application. */
export function copyMessages(messages: MessageList): readonly Message[] {
  return messages.map(({ summary = '', detail, severity }) => new Message(summary, detail, severity));
}

/** Whether the control created the message, not the application. */
export function isComponentMessage(message: MessageRecord): message is ComponentMessage {
  return message instanceof ComponentMessage;
}

/** Copies hidden messages as visible ones. */
export function revealMessages(messages: readonly ComponentMessage[]): readonly ComponentMessage[] {
  // Passes on the context but not the display, so that the copy doesn't stay hidden.
  return messages.map(
    ({ summary, detail, severity, context }) => new ComponentMessage(summary, detail, severity, { context }),
  );
}

/**
 * Compares severities by level, so different spellings of a level are equal. Texts are compared
 * strictly: a missing detail differs from an empty one.
 */
function isSameMessage(first: MessageRecord, second: MessageRecord): boolean {
  return (
    Message.getSeverityLevel(first.severity) === Message.getSeverityLevel(second.severity) &&
    first.summary === second.summary &&
    first.detail === second.detail
  );
}

/** Whether two lists contain the same messages, in any order. */
export function areSameMessages(first: MessageList, second: MessageList): boolean {
  // A copy, because each match is removed from it. Otherwise [a, a, b] would equal [a, b, b], as
  // both a's would find the same partner.
  const others = [...second];
  return (
    first.length === second.length &&
    first.every((message) => {
      const index = others.findIndex((other) => isSameMessage(message, other));
      if (index >= 0) others.splice(index, 1);
      return index >= 0;
    })
  );
}

/**
 * Errors in `shown` take precedence: if both lists contain errors, the result is "invalidShown".
 * `ValueModel` passes the application's messages as part of `shown`.
 */
export function validityOf(shown: MessageList, hidden: MessageList): ValidState {
  if (!Message.isValid(shown)) return 'invalidShown';
  return Message.isValid(hidden) ? 'valid' : 'invalidHidden';
}

/** Converts an error of a converter or a validator to messages for the user. */
export function messagesOfError(
  error: unknown,
  options: { readonly context?: number; readonly display?: MessageDisplay } = {},
): readonly ComponentMessage[] {
  // An empty text is replaced like a missing one, so the user never sees a blank summary or
  // detail.
  return recordsOf(error).map(
    ({ summary, detail, severity }) =>
      new ComponentMessage(
        summary || Translations.getTranslatedString('kx-message.error'),
        detail || Translations.getTranslatedString('kx-converter.detail'),
        severity,
        options,
      ),
  );
}

/**
 * The order of the cases matters. Null and primitives give an empty record, which later receives
 * both default texts. A list in `messages` wins over the object's own summary and detail, and
 * `message` is read only if both of these are blank: `new Error('No network')` becomes a record
 * with that detail and the default summary.
 */
function recordsOf(error: unknown): MessageList {
  if (typeof error !== 'object' || error === null) return [{}];
  if (error instanceof ConverterError || error instanceof ValidatorError) return [error.getMessage()];
  const messages: unknown = Reflect.get(error, 'messages');
  if (Array.isArray(messages)) return messages;
  const summary = textAt(error, 'summary');
  const detail = textAt(error, 'detail');
  return [summary || detail ? { summary, detail } : { detail: textAt(error, 'message') }];
}

/**
 * Returns an empty text for anything but a string, so that the callers' `||` moves on to the next
 * choice.
 */
function textAt(record: object, name: string): string {
  const text: unknown = Reflect.get(record, name);
  return typeof text === 'string' ? text : '';
}
