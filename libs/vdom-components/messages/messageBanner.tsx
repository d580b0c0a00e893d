import type { Ref } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { useTranslationBundle } from '../hooks/environment.ts';
import { componentTextsId } from '../translationBundle/index.ts';
import { classNames } from '../utils/classNames.ts';
import { type AnimationProps, type MessageItem, MessagesManager } from './messagesManager.tsx';
import { MessageCloseButton, MessageDetail, MessageStartIcon, MessageSummary, MessageTimestamp } from './parts.tsx';
import type { Severity } from './severity.ts';
import { isSeverityIconNeeded, isValidValueForProp, playSound, severityBasedStyleClass } from './values.ts';

export interface BannerMessage {
  readonly severity?: Severity | undefined;
  readonly summary?: string | undefined;
  readonly detail?: string | undefined;
  /** Time of the message, such as "2026-02-28T09:15:00Z". */
  readonly timestamp?: string | undefined;
  /** "off" if the user can't close the message. */
  readonly closeAffordance?: 'on' | 'off' | undefined;
  /** "default", or the URL of a sound. */
  readonly sound?: string | undefined;
}

type Item = MessageItem<BannerMessage>;

interface BannerProps extends AnimationProps {
  readonly data: readonly Item[];
  /** Called when the user closes a message. The owner has to remove it from the data. */
  readonly onClose?: ((item: Item) => void) | undefined;
}

/** Messages across the page, the first one on top. */
export function MessageBanner({ data, onClose, ...animation }: BannerProps) {
  return (
    <div class="kx-message-banner" tabIndex={-1}>
      <MessagesManager data={data} onMessageWillRemove={moveFocusToNextMessage} {...animation}>
        {({ item }) => <Message item={item} onClose={onClose} />}
      </MessagesManager>
    </div>
  );
}

/**
 * Moves the focus to the next message that can be closed, or to the last one. If there is none, the banner itself gets
 * the focus, so that keyboard users keep their place.
 */
function moveFocusToNextMessage(_key: unknown, _index: number, message: Element): void {
  const { parentElement: banner } = message;
  const hadFocus = message.contains(document.activeElement);
  // Other messages can disappear at the same time, and must not move the focus to this one.
  message.toggleAttribute('inert', true);
  if (!banner || !hadFocus) return;
  const buttons = [...banner.querySelectorAll('button')].filter((button) => !button.closest('[inert]'));
  const isAfterMessage = (button: Element) =>
    message.compareDocumentPosition(button) & Node.DOCUMENT_POSITION_FOLLOWING;
  (buttons.find(isAfterMessage) ?? buttons.at(-1) ?? banner).focus();
}

interface MessageProps extends Pick<BannerProps, 'onClose'> {
  readonly item: Item;
  readonly ref?: Ref<HTMLDivElement>;
}

function Message({ item, onClose, ref }: MessageProps) {
  const { severity = 'error', summary, timestamp, closeAffordance = 'on', sound = 'none' } = item.data;
  const texts = useTranslationBundle(componentTextsId);
  const severityNames = {
    error: texts.error(),
    warning: texts.warn(),
    info: texts.info(),
    confirmation: texts.confirmation(),
  };
  const firstSound = useRef(sound);
  useLayoutEffect(() => void playSound(firstSound.current), []);
  return (
    <div
      ref={ref ?? null}
      class={classNames(['kx-message', severityBasedStyleClass(severity, 'banner')])}
      role="alert"
      aria-atomic="true"
    >
      {isSeverityIconNeeded(severity) && <MessageStartIcon severity={severity} translations={severityNames} />}
      <div class="kx-message-content">
        {isValidValueForProp(summary) && <MessageSummary text={summary} />}
        <MessageDetail item={item} />
        {timestamp && isValidValueForProp(timestamp, 'timestamp') && <MessageTimestamp value={timestamp} />}
      </div>
      {closeAffordance === 'on' && (
        <MessageCloseButton
          title={texts.close()}
          onAction={() => onClose?.(item)}
          buttonRenderer={(title, close) => (
            <button type="button" class="vkm-icon-button" aria-label={title} title={title} onClick={close}>
              <span class="vkm-icon" aria-hidden="true">
                close
              </span>
            </button>
          )}
        />
      )}
    </div>
  );
}
