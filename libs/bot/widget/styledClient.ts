/*
 * Lets the host restyle the chat window, at start from the settings and later through setters.
 * Most setters check their argument with `areGiven` and then add a rule to one widget sheet that
 * the instance owns; only the window's size goes directly onto the panel as inline style. Colours,
 * position and the full-screen width are written as variables of the same sheet. A subclass
 * supplies `panel` and calls `applyStyleSettings` once it exists, and `destroy` discards the
 * sheet.
 */
import { areGiven } from '../sdk/givenArguments.ts';
import type { MergedSettings } from '../sdk/settings.ts';
import { WebSDK } from '../sdk/webSdk.ts';
import { colorVariable, WidgetSheet } from '../style/widgetSheet.ts';

/** Everything that shows the conversation's texts. */
const texts = [
  '.wrapper',
  '.wrapper .left :is(.message-bubble, .message-header, .message-footer, .card)',
  '.wrapper .right .message-bubble',
].join();

const sides = ['top', 'left', 'right', 'bottom'] as const;

/** A chat client whose host can change how its window looks. Sizes and colours are given as in a style sheet. */
export abstract class StyledClient extends WebSDK {
  /**
   * Field initialisers run as soon as the WebSDK constructor returns, so `parts` and its settings
   * must be set by then.
   */
  readonly #sheet = new WidgetSheet(this.parts.settings.name);

  /** What has the size of the window. */
  protected abstract get panel(): HTMLElement;

  /** To be called once the panel is there. */
  protected applyStyleSettings(): void {
    const { settings } = this.parts;
    const { chatBubbleIconHeight, chatBubbleIconWidth, fontFamily, messagePadding, width } = settings;
    this.#sheet.setVariable('--width-full-screen', width);
    this.#setColors(settings.colors);
    this.#setPosition(settings.position);
    // Optional settings are tested first, so that a setting the host left out never reaches a
    // setter's argument check.
    if (fontFamily) this.setFontFamily(fontFamily);
    if (messagePadding) this.setMessagePadding(messagePadding);
    // One of the two is enough, because `setChatBubbleIconSize` skips the dimension that is
    // missing.
    if (chatBubbleIconWidth || chatBubbleIconHeight) {
      this.setChatBubbleIconSize(chatBubbleIconWidth, chatBubbleIconHeight);
    }
  }

  setWidth(width: string): void {
    if (!areGiven('setWidth', { width })) return;
    this.setSize(width, undefined);
  }

  setHeight(height: string): void {
    if (!areGiven('setHeight', { height })) return;
    this.setSize(undefined, height);
  }

  setSize(width: string | undefined, height: string | undefined): void {
    // The result can be ignored: with neither value, both assignments below are skipped anyway. A
    // single missing value leaves that dimension as it was.
    if (!(width || height)) areGiven('setSize', { width, height });
    if (width) this.panel.style.width = width;
    if (height) this.panel.style.height = height;
  }

  setMessagePadding(padding: string): void {
    if (!areGiven('setMessagePadding', { padding })) return;
    this.#sheet.add('.wrapper .message-bubble:not(.message-bubble-tabular-message)', 'padding', padding);
  }

  setChatBubbleIconWidth(width: string): void {
    if (!areGiven('setChatBubbleIconWidth', { width })) return;
    this.setChatBubbleIconSize(width, undefined);
  }

  setChatBubbleIconHeight(height: string): void {
    if (!areGiven('setChatBubbleIconHeight', { height })) return;
    this.setChatBubbleIconSize(undefined, height);
  }

  /** Of the icon that shows that an answer is on its way. */
  setChatBubbleIconSize(width: string | undefined, height: string | undefined): void {
    if (!(width || height)) areGiven('setChatBubbleIconSize', { width, height });
    if (width) this.#sheet.add('.wrapper .chat-bubble', 'width', width);
    if (height) this.#sheet.add('.wrapper .chat-bubble', 'height', height);
  }

  setFont(font: string): void {
    if (!areGiven('setFont', { font })) return;
    // The `font` shorthand also covers size and family, so it overlaps with what `setFontSize` and
    // `setFontFamily` write for the same elements.
    this.#sheet.add(texts, 'font', font);
  }

  setFontFamily(fontFamily: string): void {
    if (!areGiven('setFontFamily', { fontFamily })) return;
    // `texts` is already a comma-separated selector list, so a further selector can simply be
    // appended.
    this.#sheet.add(`${texts}, .wrapper .action-postback`, 'font-family', fontFamily);
  }

  setFontSize(size: string): void {
    if (!areGiven('setFontSize', { fontSize: size })) return;
    this.#sheet.add(texts, 'font-size', size);
  }

  setTextColor(color: string): void {
    if (!areGiven('setTextColor', { color })) return;
    this.#sheet.add(texts, 'color', color, 'important');
  }

  setTextColorLight(color: string): void {
    if (!areGiven('setTextColorLight', { color })) return;
    this.#sheet.add('.wrapper .card-description', 'color', color, 'important');
  }

  override async destroy(): Promise<void> {
    // Comes before the await, so the sheet is gone even if the base class's `destroy` rejects.
    this.#sheet.destroy();
    await super.destroy();
  }

  #setColors(colors: MergedSettings['colors'] = {}): void {
    const { text } = colors;
    // `text` is a shorthand for both sides, and the later spread lets specific colours win: `{
    // text: 'red', userText: 'blue' }` gives a red `botText` and a blue `userText`.
    const all = { ...(text && { botText: text, userText: text }), ...colors };
    for (const [name, value] of Object.entries(all)) this.#sheet.setVariable(colorVariable(name), value);
  }

  /** By default, the corner at the end of a line. */
  #setPosition(wanted: MergedSettings['position']): void {
    const isRightToLeft = getComputedStyle(document.body).direction === 'rtl';
    // A given position replaces the default as a whole. With `{ top: '10px' }`, the other three
    // sides become `auto` below, including the default `bottom`.
    const position = wanted ?? { [isRightToLeft ? 'left' : 'right']: '20px', bottom: '20px' };
    for (const side of sides) this.#sheet.setVariable(`--position-${side}`, position[side] ?? 'auto');
  }
}
