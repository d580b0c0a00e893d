import { type ChatMessage, completeMessage, isObject, type MessageInput } from '../core/messages.ts';
import { report } from '../core/report.ts';
import { isValidMessage } from '../core/validation.ts';
import type { ChatDelegate } from '../sdk/settings.ts';

type SendDelegate = NonNullable<ChatDelegate['beforeSend']>;

const textOf = ({ messagePayload: payload }: ChatMessage) =>
  payload.type === 'text' ? payload.text.toLowerCase() : undefined;

function delegateFor({ messagePayload: { type } }: ChatMessage, delegate: ChatDelegate): SendDelegate | undefined {
  if (type === 'postback') return delegate.beforePostbackSend;
  return type === 'text' || type === 'location' || type === 'attachment' ? delegate.beforeSend : undefined;
}

/**
 * Removes the speech id if a delegate has replaced the recognized text, because the id identifies that text's
 * recording.
 */
function withoutOutdatedSpeechId(message: ChatMessage, original: ChatMessage): ChatMessage {
  const recognizedText = original.sdkMetadata?.speechId ? textOf(original) : undefined;
  if (recognizedText === undefined || textOf(message)?.includes(recognizedText)) return message;
  const { sdkMetadata: _, ...rest } = message;
  return rest;
}

/** Returns the message with the host's changes, or undefined if the host cancels it. */
export function applyDelegates(input: MessageInput, delegate: ChatDelegate): ChatMessage | undefined {
  const message = completeMessage(input);
  const sendDelegate = isObject(message.messagePayload) ? delegateFor(message, delegate) : undefined;
  if (!sendDelegate) return message;
  let changed: ChatMessage | undefined;
  try {
    // Pass a copy, because the delegate may modify it.
    changed = sendDelegate.call(delegate, structuredClone(message));
  } catch (error) {
    report('Failed to run a delegate. Sending the original message:', error);
    return message;
  }
  if (!changed?.messagePayload) return undefined;
  if (isValidMessage(changed)) return withoutOutdatedSpeechId(changed, message);
  report('The generated delegate message is invalid. Sending original message instead.', undefined);
  return message;
}
