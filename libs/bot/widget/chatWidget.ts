import type { Platform } from 'platform';
import { InitialMessages } from '../conversation/initialMessages.ts';
import { shareLocation } from '../conversation/shareLocation.ts';
import { SpeechInput } from '../conversation/speechInput.ts';
import { Uploads } from '../conversation/uploads.ts';
import type { ChatMessage } from '../core/messages.ts';
import { report } from '../core/report.ts';
import type { ChatPlatform, SpeechOutput } from '../core/services.ts';
import type { ChatServices } from '../sdk/createCore.ts';
import { hasRequiredArguments } from '../sdk/givenArguments.ts';
import type { ChatSettings, MergedSettings, WebViewConfig } from '../sdk/settings.ts';
import { WebSDK } from '../sdk/webSdk.ts';
import { colorVariable, WidgetSheet } from '../style/widgetSheet.ts';
import { mountWidget } from './window/mountWidget.ts';
import { pressAction } from './window/pressAction.ts';
import { WidgetComponent } from './window/widgetComponent.ts';
import { WidgetRenderer } from './window/widgetRenderer.ts';

/** Selects all elements that show texts of the conversation. */
const textSelector = [
  '.wrapper',
  '.wrapper .left :is(.message-bubble, .message-header, .message-footer, .card)',
  '.wrapper .right .message-bubble',
].join();

const sides = ['top', 'left', 'right', 'bottom'] as const;

/** Platform features that a client with a window needs. */
export type WidgetPlatform = ChatPlatform & Pick<Platform, 'shareSheet'>;

/**
 * The chat client with a window, which it immediately adds to the page.
 *
 *     const chat = new ChatWidget({ URI: 'assistant.example.com', channelId, theme: 'classic' }, platform);
 *     await chat.connect();
 *     chat.openChat();
 */
export class ChatWidget extends WebSDK {
  readonly #sheet = new WidgetSheet(this.parts.settings.name);
  readonly #window: WidgetComponent;
  readonly #speech: SpeechInput;
  readonly #uploads: Uploads;
  readonly #initialMessages: InitialMessages;
  readonly #unmount: () => void;
  /** The server's latest suggestions, with their query. They are filtered for longer queries. */
  #knownSuggestions: readonly [query: string, suggestions: readonly string[]] = ['', []];
  /** Whether the initial messages may be sent. By default, only after the window has been opened. */
  #canSendInitialMessages: boolean;
  /** True after the end of a conversation. The next one needs a new connection. */
  #isEnded = false;

  constructor(settings: Omit<ChatSettings, 'enableHeadless'>, platform: WidgetPlatform, services: ChatServices = {}) {
    super(settings, platform, services);
    const { conversation, core, events, settings: merged } = this.parts;
    const { clientAuthEnabled, embedded, enableAttachmentSecurity, initMessageOptions, openChatOnLoad } = merged;
    this.#canSendInitialMessages = embedded || openChatOnLoad || initMessageOptions.sendAt === 'init';
    this.#window = new WidgetComponent(merged, {
      onAction: (event) => pressAction(event, { ...parts, shareSheet: platform.shareSheet, speech: this.#speech }),
      onAudioToggle: (isOn) => conversation.toggleNarration(isOn),
      onClear: () => conversation.clear(),
      onClose: () => this.closeChat(),
      onEndConfirmed: () => this.#endConversation(),
      onLaunch: () => this.openChat(),
      onQuery: (query) => void this.getSuggestions(query).catch(() => {}),
      onSelectLanguage: (language) => conversation.selectLanguage(language),
      onSend: (text) => this.#speech.send(text),
      onShareLocation: () => void shareLocation(parts),
      onSpeechToggle: (isOn) => {
        // The notice may be about an earlier attempt to speak.
        this.#window.hideNotice();
        void this.#speech.toggle(isOn);
      },
      onTyping: (isTyping) => events.trigger('typing', isTyping),
      onUnread: (count) => this.#reportUnread(count),
      // The window shows the error.
      onUpload: (file, maxSize) => void this.#uploads.upload(file, maxSize).catch(() => {}),
      onWrite: (text) => {
        this.#speech.write(text);
        // An embedded window stays open after the conversation. Typing in it starts the next one.
        if (this.#isEnded) this.#reconnect();
      },
    });
    const renderer = new WidgetRenderer({
      window: this.#window,
      onRetry: () => this.#reconnect(),
      onOpen: () => this.#sendInitialMessages(),
      getAuthToken: clientAuthEnabled && enableAttachmentSecurity ? () => core.getAuthToken() : undefined,
    });
    const parts = { ...this.parts, renderer, window: this.#window, geolocation: platform.geolocation };
    this.#speech = new SpeechInput(parts);
    this.#uploads = new Uploads(parts);
    this.#initialMessages = new InitialMessages(parts);
    conversation.showIn(renderer);
    this.#applyStyleSettings();
    this.#unmount = mountWidget(this.#window);
    if (openChatOnLoad) this.#window.util.after(0, () => this.openChat());
  }

  override openChat(): void {
    const wasOpen = this.isChatOpened();
    this.#canSendInitialMessages = true;
    this.#window.open();
    if (this.#isEnded) this.#reconnect();
    else if (!wasOpen) this.#sendInitialMessages();
    this.parts.events.trigger('widget:opened');
  }

  override closeChat(): void {
    this.cancelTTS();
    this.#window.close();
    this.parts.events.trigger('widget:closed');
  }

  override isChatOpened(): boolean {
    return this.#window.isOpen;
  }

  /** Changes are reported as "unreadCount". */
  override getUnreadMessagesCount(): number {
    return this.#window.pane.unread.count;
  }

  override setAllMessagesAsRead(): void {
    this.#window.pane.unread.clear();
  }

  override showTypingIndicator(): void {
    if (!this.parts.settings.showTypingIndicator) throw new Error('Typing indicator is configured not to be shown.');
    if (this.isConnected()) this.#window.pane.setTyping(true);
  }

  override setWebViewConfig(config: WebViewConfig): void {
    this.#window.webView.setProps(config);
    this.#window.refreshWebView();
  }

  override setUserInputMessage(text: string): void {
    this.#window.footer.setUserInputText(text);
    this.#speech.write(text);
  }

  override setUserInputPlaceholder(text: string): void {
    if (hasRequiredArguments('setUserInputPlaceholder', { 'placeholder text': text }))
      this.#window.footer.setUserInputPlaceholder(text);
  }

  /** Also shows the suggestions above the input. */
  override async getSuggestions(query: string): Promise<readonly string[]> {
    const [knownQuery, known] = this.#knownSuggestions;
    const canFilterKnown = this.parts.settings.enableAutocompleteClientCache && query.startsWith(knownQuery);
    const matching = canFilterKnown ? known.filter((text) => text.toLowerCase().includes(query.toLowerCase())) : [];
    const suggestions = matching.length > 0 ? matching : await super.getSuggestions(query);
    if (suggestions !== matching) this.#knownSuggestions = [query, suggestions];
    this.#window.footer.displaySuggestions(suggestions);
    return suggestions;
  }

  /** Shows the progress of the upload. "message:sent" follows. */
  override async sendAttachment(file: File): Promise<ChatMessage | undefined> {
    return hasRequiredArguments('sendAttachment', { file }) ? this.#uploads.upload(file) : undefined;
  }

  override setSpeechLocale(locale: string): boolean {
    const isUnderstood = super.setSpeechLocale(locale);
    this.#window.footer.disableVoiceModeButton(!isUnderstood, 'lang');
    return isUnderstood;
  }

  override async setTTSService(service: SpeechOutput | undefined): Promise<void> {
    this.#window.header.showTTSButton(service !== undefined);
    await super.setTTSService(service);
  }

  // Appearance of the window. Sizes and colors are CSS values.

  setWidth(width: string): void {
    if (!hasRequiredArguments('setWidth', { width })) return;
    this.setSize(width, undefined);
  }

  setHeight(height: string): void {
    if (!hasRequiredArguments('setHeight', { height })) return;
    this.setSize(undefined, height);
  }

  setSize(width: string | undefined, height: string | undefined): void {
    if (!(width || height)) hasRequiredArguments('setSize', { width, height });
    if (width) this.#window.panel.style.width = width;
    if (height) this.#window.panel.style.height = height;
  }

  setMessagePadding(padding: string): void {
    if (!hasRequiredArguments('setMessagePadding', { padding })) return;
    this.#sheet.add('.wrapper .message-bubble:not(.message-bubble-tabular-message)', 'padding', padding);
  }

  setChatBubbleIconWidth(width: string): void {
    if (!hasRequiredArguments('setChatBubbleIconWidth', { width })) return;
    this.setChatBubbleIconSize(width, undefined);
  }

  setChatBubbleIconHeight(height: string): void {
    if (!hasRequiredArguments('setChatBubbleIconHeight', { height })) return;
    this.setChatBubbleIconSize(undefined, height);
  }

  /** Sets the size of the typing indicator's icon. */
  setChatBubbleIconSize(width: string | undefined, height: string | undefined): void {
    if (!(width || height)) hasRequiredArguments('setChatBubbleIconSize', { width, height });
    if (width) this.#sheet.add('.wrapper .chat-bubble', 'width', width);
    if (height) this.#sheet.add('.wrapper .chat-bubble', 'height', height);
  }

  setFont(font: string): void {
    if (!hasRequiredArguments('setFont', { font })) return;
    this.#sheet.add(textSelector, 'font', font);
  }

  setFontFamily(fontFamily: string): void {
    if (!hasRequiredArguments('setFontFamily', { fontFamily })) return;
    this.#sheet.add(`${textSelector}, .wrapper .action-postback`, 'font-family', fontFamily);
  }

  setFontSize(size: string): void {
    if (!hasRequiredArguments('setFontSize', { fontSize: size })) return;
    this.#sheet.add(textSelector, 'font-size', size);
  }

  setTextColor(color: string): void {
    if (!hasRequiredArguments('setTextColor', { color })) return;
    this.#sheet.add(textSelector, 'color', color, 'important');
  }

  setTextColorLight(color: string): void {
    if (!hasRequiredArguments('setTextColorLight', { color })) return;
    this.#sheet.add('.wrapper .card-description', 'color', color, 'important');
  }

  /** Also removes the window from the page. */
  override async destroy(): Promise<void> {
    this.#speech.destroy();
    this.#window.destroy();
    this.#unmount();
    this.#sheet.destroy();
    await super.destroy();
  }

  protected override endSession(): void {
    if (!this.isConnected()) return;
    this.closeChat();
    this.#isEnded = true;
    super.endSession();
  }

  #reconnect(): void {
    this.#isEnded = false;
    // The window shows the error.
    this.connect().catch(() => {});
  }

  #sendInitialMessages(): void {
    if (this.#canSendInitialMessages) void this.#initialMessages.send();
  }

  #endConversation(): void {
    this.endChat().catch((error: unknown) => report('Failed to end the conversation:', error));
  }

  #reportUnread(count: number): void {
    this.#window.setUnread(count);
    this.parts.events.trigger('unreadCount', count);
  }

  #applyStyleSettings(): void {
    const { settings } = this.parts;
    const { chatBubbleIconHeight, chatBubbleIconWidth, fontFamily, messagePadding, width } = settings;
    this.#sheet.setVariable('--width-full-screen', width);
    this.#setColors(settings.colors);
    this.#setPosition(settings.position);
    if (fontFamily) this.setFontFamily(fontFamily);
    if (messagePadding) this.setMessagePadding(messagePadding);
    if (chatBubbleIconWidth || chatBubbleIconHeight) {
      this.setChatBubbleIconSize(chatBubbleIconWidth, chatBubbleIconHeight);
    }
  }

  #setColors(colors: MergedSettings['colors'] = {}): void {
    const { text } = colors;
    const allColors = { ...(text && { botText: text, userText: text }), ...colors };
    for (const [name, value] of Object.entries(allColors)) this.#sheet.setVariable(colorVariable(name), value);
  }

  /** The default is the lower right corner, or the lower left one in right-to-left pages. */
  #setPosition(configured: MergedSettings['position']): void {
    const isRightToLeft = getComputedStyle(document.body).direction === 'rtl';
    const position = configured ?? { [isRightToLeft ? 'left' : 'right']: '20px', bottom: '20px' };
    for (const side of sides) this.#sheet.setVariable(`--position-${side}`, position[side] ?? 'auto');
  }
}
