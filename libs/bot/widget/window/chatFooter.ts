import { isMobile } from '../../core/isMobile.ts';
import { KeyCode } from '../../core/keyCode.ts';
import { drawVisualizer } from '../../core/visualizer.ts';
import type { DOMUtil } from '../dom/domUtil.ts';
import { createFooterButton } from './footerButton.ts';
import type { Labels } from './labels.ts';
import { type ShareEvents, ShareMenu } from './shareMenu.ts';
import { SuggestionList } from './suggestions.ts';

/** Maximum height of the input, as a fraction of the window's height. */
const maxHeightFraction = 0.6;

/** Time without input after which the user is no longer typing, in milliseconds. */
const typingPause = 1000;

export interface FooterEvents extends Omit<ShareEvents, 'onOpen'> {
  /** Resolves when the text has been sent. */
  readonly onSend: (text: string) => Promise<void>;
  /** Called when the user has changed the text. */
  readonly onWrite: (text: string) => void;
  readonly onTyping: (isTyping: boolean) => void;
  readonly onQuery: (query: string) => void;
  readonly onSpeechToggle: (isOn: boolean) => void;
}

/** Reasons for disabling speech: there is no connection, or the server doesn't support the language. */
export type MuteReason = 'network' | 'lang';

/** The footer of the window, where the user types, speaks and shares. */
export class ChatFooterComponent {
  readonly element: HTMLElement;
  readonly #util: DOMUtil;
  readonly #events: FooterEvents;
  readonly #input: HTMLTextAreaElement;
  readonly #sendButton: HTMLButtonElement;
  readonly #suggestions: SuggestionList;
  readonly #shareMenu: ShareMenu | undefined;
  readonly #microphone: HTMLButtonElement | undefined;
  /** Replaces the microphone while the user is speaking. */
  readonly #keyboard: HTMLButtonElement | undefined;
  readonly #canvas: HTMLCanvasElement | undefined;
  readonly #muteReasons = new Set<MuteReason>();
  #placeholder: string | undefined;
  #isDisabled = true;
  #isRecording = false;
  #isTyping = false;
  #stopTyping = () => {};

  constructor(util: DOMUtil, labels: Labels, events: FooterEvents) {
    const { enableAttachment, enableSpeech } = util.settings;
    this.#util = util;
    this.#events = events;
    this.element = util.createDiv(['footer', 'mode-keyboard']);
    this.#suggestions = new SuggestionList(util, this.element, {
      onQuery: events.onQuery,
      onHighlight: (text) => this.#setText(text),
      onChoose: (text) => {
        this.#setText(text);
        this.#send();
      },
    });
    this.#input = this.#createInput(labels);
    const sendCss = ['button-send', ...(enableSpeech ? ['button-send-inline'] : [])];
    this.#sendButton = createFooterButton(util, labels, { css: sendCss, icon: 'send', text: 'send' });
    this.#sendButton.addEventListener('click', () => this.#send());
    const actions = util.createDiv(['footer-actions', 'flex']);
    actions.append(this.#sendButton);
    if (enableSpeech) {
      this.#canvas = this.#createVisualizer();
      this.#microphone = createFooterButton(util, labels, { css: ['button-switch-voice'], icon: 'mic', text: 'speak' });
      this.#microphone.addEventListener('click', () => events.onSpeechToggle(true));
      const look = { css: ['button-switch-kbd'], icon: 'keyboard', text: 'inputPlaceholder' } as const;
      this.#keyboard = createFooterButton(util, labels, look);
      this.#keyboard.addEventListener('click', () => events.onSpeechToggle(false));
      actions.append(this.#microphone, this.#keyboard);
    }
    if (enableAttachment) {
      this.#shareMenu = new ShareMenu(util, labels, { ...events, onOpen: () => this.#suggestions.close() });
      actions.append(...this.#shareMenu.elements);
    }
    const row = util.createDiv(['footer-mode-keyboard', 'flex']);
    row.append(this.#input, actions);
    this.element.append(row);
    this.#updateInput();
    this.disable(true);
    window.addEventListener('resize', () => this.#adjustHeight(), { signal: util.signal });
  }

  /** Disables everything that needs a connection. The user can still type. */
  disable(isDisabled: boolean): void {
    this.#isDisabled = isDisabled;
    this.#keepFocus(() => {
      this.setVoiceRecording(false);
      this.disableVoiceModeButton(isDisabled, 'network');
      if (this.#shareMenu) this.#shareMenu.button.disabled = isDisabled;
      this.#sendButton.disabled = isDisabled;
    });
    if (isDisabled) this.#suggestions.close();
  }

  disableVoiceModeButton(isDisabled: boolean, reason: MuteReason): void {
    if (isDisabled) this.#muteReasons.add(reason);
    else this.#muteReasons.delete(reason);
    if (this.#microphone) this.#microphone.disabled = this.#muteReasons.size > 0;
  }

  setVoiceRecording(isOn: boolean): void {
    const hasStopped = this.#isRecording && !isOn;
    this.#isRecording = isOn;
    this.#keepFocus(() => {
      this.#util.removeCSSClass(this.element, isOn ? 'mode-keyboard' : 'mode-voice');
      this.#util.addCSSClass(this.element, isOn ? 'mode-voice' : 'mode-keyboard');
    });
    if (isOn) this.#suggestions.close();
    else if (hasStopped) this.#requestSuggestions();
    this.#updateInput();
  }

  updateVisualizer(frequencies: Uint8Array): void {
    if (!this.#isRecording || !this.#canvas) return;
    const color = getComputedStyle(this.#canvas).getPropertyValue('--color-visualizer').trim();
    drawVisualizer(frequencies, this.#canvas, color);
  }

  displaySuggestions(suggestions: readonly string[]): void {
    this.#suggestions.display(suggestions);
  }

  setUserInputText(text: string): void {
    this.#suggestions.close();
    this.#setText(text);
    this.focusTextArea();
  }

  /** Sets a placeholder that stays when the language changes. */
  setUserInputPlaceholder(text: string): void {
    this.#placeholder = text;
    this.#input.placeholder = text;
  }

  /** Focuses the input, except on phones, where that would open the keyboard. */
  focusTextArea(): void {
    if (!isMobile()) this.#input.focus({ preventScroll: true });
    this.#input.scrollTop = this.#input.scrollHeight;
  }

  /** Hides or disables buttons. If the focused one can't be used afterwards, another control gets the focus. */
  #keepFocus(change: () => void): void {
    const { activeElement: focused } = document;
    change();
    const canUse = (control: Element) => control.checkVisibility() && !control.matches(':disabled');
    if (!focused || !this.element.contains(focused) || canUse(focused)) return;
    const button = [this.#keyboard, this.#microphone].find((each) => each && canUse(each));
    if (button) button.focus();
    else this.focusTextArea();
  }

  #createInput(labels: Labels): HTMLTextAreaElement {
    const util = this.#util;
    const input = util.createElement('textarea', [
      'user-input',
      ...(util.settings.enableSpeech ? ['user-input-inline-send'] : []),
    ]);
    input.rows = 1;
    input.dir = 'auto';
    labels.add(() => {
      const { inputPlaceholder } = util.translations;
      input.placeholder = this.#placeholder ?? inputPlaceholder;
      input.ariaLabel = inputPlaceholder;
    });
    input.addEventListener('input', () => this.#handleInput());
    input.addEventListener('keydown', (event) => this.#handleKey(event));
    return input;
  }

  #createVisualizer(): HTMLCanvasElement {
    const canvas = document.createElement('canvas');
    canvas.width = 244;
    canvas.height = 32;
    const wrapper = this.#util.createDiv(['footer-visualizer-wrapper']);
    wrapper.append(canvas);
    const strip = this.#util.createDiv(['footer-mode-voice', 'flex']);
    strip.append(wrapper);
    this.element.append(strip);
    return canvas;
  }

  #handleInput(): void {
    const text = this.#input.value;
    this.#updateInput();
    this.#events.onWrite(text);
    if (this.#isDisabled) return;
    this.#requestSuggestions();
    if (!this.#isTyping) this.#events.onTyping(true);
    this.#isTyping = true;
    this.#stopTyping();
    this.#stopTyping = this.#util.after(typingPause, () => {
      this.#isTyping = false;
      this.#events.onTyping(false);
    });
  }

  #requestSuggestions(): void {
    if (this.#util.settings.enableAutocomplete) this.#suggestions.updateQuery(this.#input.value);
  }

  #handleKey(event: KeyboardEvent): void {
    // While the user composes a word, Enter, Escape and the arrow keys control the keyboard's own suggestions.
    if (event.isComposing) return;
    // Check `key`, because on-screen keyboards don't set `code`. If there's no connection, Enter neither sends the text
    // nor adds a line break.
    const isSend = event.key === 'Enter' && !event.shiftKey && this.#input.value.trim() !== '';
    if (isSend) this.#send();
    if (event.code === KeyCode.Esc) this.#suggestions.close();
    if (isSend || this.#suggestions.handleKey(event.code)) event.preventDefault();
  }

  #send(): void {
    const text = this.#input.value.trim();
    if (!text || this.#isDisabled) return;
    this.#suggestions.close();
    this.#setText('');
    this.#events.onSend(text).catch(() => {
      // Restore the text, so that the user doesn't have to type it again.
      if (!this.#input.value) this.#setText(text);
    });
  }

  #setText(text: string): void {
    this.#input.value = text;
    this.#updateInput();
  }

  #updateInput(): void {
    const isEmpty = this.#input.value.trim() === '';
    this.#sendButton.classList.toggle(this.#util.cssClass('none'), isEmpty || this.#isRecording);
    this.#adjustHeight();
  }

  /** Adjusts the height of the input to its text. */
  #adjustHeight(): void {
    const { style } = this.#input;
    style.height = '';
    const widget = this.element.parentElement;
    // The style's height includes the border, but `scrollHeight` doesn't.
    const fullHeight = this.#input.scrollHeight + this.#input.offsetHeight - this.#input.clientHeight;
    if (widget && fullHeight > 0) style.height = `${Math.min(fullHeight, widget.clientHeight * maxHeightFraction)}px`;
  }
}
