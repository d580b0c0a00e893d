/*
 * Translates the calls of the conversation into changes of the chat window, mostly by passing them
 * to its pane, header and footer. It keeps the elements that it must remove or replace later, such
 * as upload spinners and the connection error. Messages are shown at once if no token is needed.
 * Otherwise they pass through a promise chain that keeps their order, and are dropped if the
 * conversation is cleared while they wait.
 */
import type {
  ConversationRenderer,
  DatedMessage,
  ShowMessagesOptions,
  UploadError,
} from '../../conversation/renderer.ts';
import type { SkillMessage } from '../../core/messages.ts';
import { recognitionLocaleFor } from '../../core/recognitionLocale.ts';
import { ConnectionState } from '../../core/transport.ts';
import type { ChatStrings } from '../../sdk/strings.ts';
import { MESSAGE_SIDE, wrapMessageBlock } from '../dom/messageFrames.ts';
import { MessageComponentFactory } from '../messages/messageComponentFactory.ts';
import { createLoadingMessage, createNotice } from '../notices/notices.ts';
import type { WidgetComponent } from './widgetComponent.ts';

export interface WidgetRendererParts {
  readonly window: WidgetComponent;
  /** Called when the user tries to connect again. */
  readonly onRetry: () => void;
  readonly onOpen: () => void;
  /** Undefined if attachments can be opened without a token. */
  readonly getAuthToken: (() => Promise<string | undefined>) | undefined;
}

/** Shows the conversation in the chat window. */
export class WidgetRenderer implements ConversationRenderer {
  readonly #parts: WidgetRendererParts;
  /**
   * Spinners of running uploads by upload ID. `endUpload` removes them.
   */
  readonly #uploads = new Map<string, Element>();
  #locatingMessage: Element | undefined;
  #connectionError: Element | undefined;
  /** Keeps messages in order while each of them waits for a token. */
  #rendering = Promise.resolve();
  /**
   * Lets waiting messages detect that `clear` was called. For example, messages queued at count 0
   * are dropped if the count is 1 when their token arrives.
   */
  #clearCount = 0;

  constructor(parts: WidgetRendererParts) {
    this.#parts = parts;
  }

  showMessages(messages: readonly DatedMessage[], { areRestored }: ShowMessagesOptions): void {
    const { getAuthToken, window } = this.#parts;
    const webviewLinkHandler = window.webView.linkHandler;
    if (!getAuthToken) {
      window.pane.show(messages, { areRestored, webviewLinkHandler });
      return;
    }
    // Read now rather than in the callback, which may run after a `clear`.
    const clearCount = this.#clearCount;
    this.#rendering = this.#rendering.then(async () => {
      // If there is no token, the messages are shown without one. An uncaught rejection would also
      // make the chain skip all later messages.
      const authToken = await getAuthToken().catch(() => undefined);
      // Checked after waiting, because the conversation may have been cleared or the window's
      // signal aborted in the meantime.
      const isStillNeeded = clearCount === this.#clearCount && !window.util.signal.aborted;
      if (isStillNeeded) window.pane.show(messages, { areRestored, webviewLinkHandler, authToken });
    });
  }

  clear(): void {
    this.#clearCount += 1;
    this.#parts.window.pane.clear();
  }

  setTyping(isTyping: boolean): void {
    // The start of typing removes the error, but its end leaves it in place.
    if (isTyping) this.#connectionError?.remove();
    this.#parts.window.pane.setTyping(isTyping);
  }

  setConnectionState(state: ConnectionState): void {
    const { onOpen, window } = this.#parts;
    const isOpen = state === ConnectionState.Open;
    window.header.setConnectionState(state);
    window.header.disable(!isOpen);
    window.footer.disable(!isOpen);
    window.languages?.disableComponent(!isOpen);
    window.pane.pastActions.setConnected(isOpen);
    // Called last, so that the controls are already enabled when the callback runs.
    if (isOpen) onOpen();
  }

  showConnectionError(): void {
    const { onRetry, window } = this.#parts;
    const { connectionFailureMessage: text, connectionRetryLabel: label } = window.util.translations;
    // The error is built like a message from the bot, so that the usual components can render it
    // with a button for trying again.
    const message: SkillMessage = {
      source: 'BOT',
      messagePayload: { type: 'text', text, globalActions: [{ type: 'postback', label, postback: {} }] },
    };
    const component = MessageComponentFactory.fromMessage(window.util, message);
    // Pressing the button calls `onRetry` directly, so the empty postback above is just a
    // placeholder.
    component.onActionClick = onRetry;
    const icon = window.util.getAvatar('avatarBot');
    // Repeated failures replace the error, so at most one is shown.
    this.#connectionError?.remove();
    this.#connectionError = wrapMessageBlock(window.util, MESSAGE_SIDE.LEFT, component.render(), icon);
    this.#connectionError.id = `${window.util.cssPrefix}-connection-error`;
    window.pane.append(this.#connectionError);
  }

  prepareToSend(): void {
    this.#parts.window.focusInput();
  }

  showNotice(text: string): void {
    this.#parts.window.showNotice(text);
  }

  showUpload(id: string, fileName: string): void {
    this.#uploads.set(id, this.#showSpinner(fileName));
  }

  /**
   * Removes the spinner after a success and puts a notice in its place after a failure. An unknown
   * ID changes nothing on the page.
   */
  endUpload(id: string, error?: UploadError): void {
    const spinner = this.#uploads.get(id);
    this.#uploads.delete(id);
    if (!error) {
      spinner?.remove();
      return;
    }
    const { util } = this.#parts.window;
    const { title, description: text } = error;
    spinner?.replaceWith(createNotice(util, MESSAGE_SIDE.RIGHT, { title, text, icon: util.getIcon('error') }));
  }

  setLocating(isLocating: boolean): void {
    // Runs in both cases, so that repeated calls with true don't leave several spinners behind.
    this.#locatingMessage?.remove();
    if (isLocating) this.#locatingMessage = this.#showSpinner(this.#parts.window.util.translations.requestLocation);
  }

  setRecording(isRecording: boolean): void {
    this.#parts.window.footer.setVoiceRecording(isRecording);
  }

  setRecognizedText(text: string): void {
    this.#parts.window.footer.setUserInputText(text);
  }

  showFrequencies(frequencies: Uint8Array): void {
    this.#parts.window.footer.updateVisualizer(frequencies);
  }

  setStrings(strings: ChatStrings, locale: string | null): void {
    const { footer, header, languages } = this.#parts.window;
    this.#parts.window.setLocale(strings, locale);
    languages?.select(locale);
    header.disableTTSButton(locale === null);
    // If no languages are offered, the user speaks the one that the host has configured.
    const isLanguageSupported = !languages || (locale !== null && recognitionLocaleFor(locale) !== undefined);
    // If languages are offered, voice mode needs a selected locale that has a recognition locale.
    // Without a selection, the button is disabled.
    footer.disableVoiceModeButton(!isLanguageSupported, 'lang');
  }

  #showSpinner(text: string): Element {
    const { pane, util } = this.#parts.window;
    const element = createLoadingMessage(util, MESSAGE_SIDE.RIGHT, text);
    pane.append(element);
    return element;
  }
}
