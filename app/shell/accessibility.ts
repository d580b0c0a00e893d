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

/** Makes screen readers say a text, unless it was the last one. */
export function announce(text: string, level: MessageLevel = messageLevel.WHEN_FREE): void {
  const message = ApplicationCacheService.getInstance().get<Observable<AccessibilityMessage>>(cacheKey);
  if (text && message && message.peek().text !== text) message.value = { text, level };
}

/** Moves the focus to the dock. Keyboard users would otherwise have to step through the whole screen before it. */
export const skipToDock = (): void => document.querySelector<HTMLElement>('#toggle-drawer button')?.focus();
