/*
 * Carries out the action of a pressed button according to its type, and returns without waiting
 * for the result. Shared text and postbacks mark their message as pressed in `pastActions`, but at
 * different times: text after it was shared, a postback before it is sent. A postback that fails
 * is therefore restored.
 */
import type { Geolocation, ShareSheet } from 'platform';
import type { Conversation } from '../../conversation/conversation.ts';
import type { LanguageSelection } from '../../conversation/language.ts';
import type { ConversationRenderer } from '../../conversation/renderer.ts';
import { shareLocation } from '../../conversation/shareLocation.ts';
import type { SpeechInput } from '../../conversation/speechInput.ts';
import { report } from '../../core/report.ts';
import type { ActionClickEvent } from '../messages/messageComponent.ts';
import type { WidgetComponent } from './widgetComponent.ts';

export interface ActionParts {
  readonly conversation: Pick<Conversation, 'send'>;
  readonly geolocation: Geolocation;
  readonly language: Pick<LanguageSelection, 'strings'>;
  readonly renderer: ConversationRenderer;
  readonly shareSheet: ShareSheet | undefined;
  readonly speech: Pick<SpeechInput, 'toggle'>;
  readonly window: WidgetComponent;
}

/**
 * Resolves to what the share sheet returns. Without a share sheet, or if it fails, the user sees a
 * notice and the result is false.
 */
async function share(text: string, title: string, { language, shareSheet, window }: ActionParts): Promise<boolean> {
  try {
    // Without `await`, a rejected promise would bypass the `catch` below.
    if (shareSheet) return await shareSheet.share({ title, text });
  } catch (error) {
    report('Failed to share an answer:', error);
  }
  window.showNotice(language.strings.shareFailureMessage);
  return false;
}

/** Performs the action of a message's button, except phone calls and links, which the button handles itself. */
export function pressAction({ type, label, payload, messageComponent }: ActionClickEvent, parts: ActionParts): void {
  const { conversation, speech, window } = parts;
  const { pastActions } = window.pane;
  void speech.toggle(false);
  if (type === 'location') void shareLocation(parts);
  if (type === 'share') {
    void share(`${payload}`, label, parts).then((isShared) => {
      if (isShared) pastActions.markPressed(messageComponent);
    });
  }
  if (type !== 'postback') return;
  // Comes before sending, so that in modes that disable buttons, a second press can't send the
  // postback twice.
  pastActions.markPressed(messageComponent);
  conversation.send({ type, text: label, postback: payload }).catch((error: unknown) => {
    report('Failed to send a postback:', error);
    pastActions.restore(messageComponent);
  });
}
