/*
 * Keeps the messages of a field in three cells, for the application's, the shown and the hidden
 * ones, and joins them in one object that stays the same across renderings.
 */
import { useState } from 'preact/hooks';
import { ComponentMessaging } from './componentMessaging.ts';
import { isShallowEqual, type MessageList } from './messages.ts';
import { useCell } from './useCell.ts';
import { useReaction } from './useReaction.ts';

const none: MessageList = [];

interface MessagingOptions {
  readonly messagesCustom?: MessageList | null | undefined;
  readonly onMessagesCustomChanged?: ((messages: MessageList) => void) | undefined;
}

export function useComponentMessaging({
  messagesCustom,
  onMessagesCustomChanged,
}: MessagingOptions): ComponentMessaging {
  const given = messagesCustom ?? none;
  const custom = useCell(given, onMessagesCustomChanged);
  const shown = useCell(none);
  const hidden = useCell(none);
  const [messaging] = useState(() => new ComponentMessaging(custom, shown, hidden));
  useReaction(given, () => {
    // A list equal to the stored one, such as one handed back after `onMessagesCustomChanged`,
    // isn't set again.
    if (!isShallowEqual(given, custom.value)) messaging.setMessagesCustom(given);
  });
  return messaging;
}
