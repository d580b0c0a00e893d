/*
 * Renders the messages of a field as compact alerts. The container fills in missing severities and
 * turns the list into keyed items, MessagesManager decides how long each item stays on the page,
 * and the single message draws it, leaving out the icon if the severity is "none".
 */
import type { Ref } from 'preact';
import { classNames } from '../utils/classNames.ts';
import { type AnimationProps, MessagesManager } from './messagesManager.tsx';
import { MessageStartIcon, MessageSummary } from './parts.tsx';
import type { FieldMessage } from './severity.ts';
import { isSeverityIconNeeded, severityBasedStyleClass } from './values.ts';

interface MessageProps extends FieldMessage {
  readonly ref?: Ref<HTMLDivElement>;
}

/** A message of a field, in one line. */
export function ComponentMessage({ severity = 'error', detail, ref }: MessageProps) {
  return (
    <div
      ref={ref ?? null}
      class={classNames(['kx-component-message', severityBasedStyleClass(severity, 'inline')])}
      role="alert"
      aria-atomic="true"
    >
      {isSeverityIconNeeded(severity) && <MessageStartIcon severity={severity} variant="inline" />}
      <MessageSummary text={detail} variant="inline" />
    </div>
  );
}

interface ContainerProps extends Pick<AnimationProps, 'animations'> {
  readonly messages?: readonly FieldMessage[] | undefined;
}

/** All messages of a field. Their positions are their keys, so a message that replaces another one isn't animated. */
export function ComponentMessageContainer({ messages = [], animations }: ContainerProps) {
  // If "Old" and "Wrong" are replaced by "Wrong" alone, key 0 stays and changes its text, and key
  // 1 is the item that leaves.
  const data = messages.map(({ severity = 'error', detail }, key) => ({ key, data: { severity, detail } }));
  return (
    <div class="kx-component-messages">
      <MessagesManager data={data} animations={animations}>
        {({ item }) => <ComponentMessage {...item.data} />}
      </MessagesManager>
    </div>
  );
}
