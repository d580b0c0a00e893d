import { type Observable, observable } from 'kxs/kxobservable';
import { ApplicationCacheService } from './applicationCacheService.ts';

export const messageLevel = { WHEN_FREE: 'polite', IMMEDIATE: 'assertive' } as const;

export type MessageLevel = (typeof messageLevel)[keyof typeof messageLevel];

export interface AccessibilityMessage {
  readonly text: string;
  readonly level: MessageLevel;
}

const cacheKey = 'accessibilityMessage';

/** Creates the message that the page's live region announces. */
export function createAccessibilityMessage(): Observable<AccessibilityMessage> {
  const message = observable<AccessibilityMessage>({ text: '', level: messageLevel.WHEN_FREE });
  ApplicationCacheService.getInstance().set(cacheKey, message);
  return message;
}

const findMessage = () => ApplicationCacheService.getInstance().get<Observable<AccessibilityMessage>>(cacheKey);

/** Makes screen readers say a text, unless it was the last one. */
export function announce(text: string, level: MessageLevel = messageLevel.WHEN_FREE): void {
  const message = findMessage();
  if (text && message && message.peek().text !== text) message.value = { text, level };
}

/** Makes screen readers say a text, even if it was the last one. They only notice changes, so this adds a space. */
export function announceAgain(text: string, level?: MessageLevel): void {
  announce(findMessage()?.peek().text === text ? `${text}\u00A0` : text, level);
}

/** Moves the focus to the dock. Keyboard users would otherwise have to step through the whole screen before it. */
export const skipToDock = (): void => document.querySelector<HTMLElement>('#toggle-drawer button')?.focus();
