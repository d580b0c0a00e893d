import type { Platform } from 'platform';
import { InitialMessages } from '../conversation/initialMessages.ts';
import { shareLocation } from '../conversation/shareLocation.ts';
import { SpeechInput } from '../conversation/speechInput.ts';
import { Uploads } from '../conversation/uploads.ts';
import type { ChatMessage } from '../core/messages.ts';
import { report } from '../core/report.ts';
import type { ChatPlatform, SpeechOutput } from '../core/services.ts';
import type { ChatServices } from '../sdk/createCore.ts';
import { areGiven } from '../sdk/givenArguments.ts';
import type { ChatSettings, WebViewConfig } from '../sdk/settings.ts';
import { StyledClient } from './styledClient.ts';
import { mountWidget } from './window/mountWidget.ts';
import { pressAction } from './window/pressAction.ts';
import { WidgetComponent } from './window/widgetComponent.ts';
import { WidgetRenderer } from './window/widgetRenderer.ts';

/** What a client with a window needs of a phone. */
export type WidgetPlatform = ChatPlatform & Pick<Platform, 'shareSheet'>;

/**
 * The chat client with a window of its own, which it puts into the page at once.
 *
 *     const chat = new ChatWidget({ URI: 'assistant.example.com', channelId, theme: 'classic' }, platform);
 *     await chat.connect();
 *     chat.openChat();
 */
export class ChatWidget extends StyledClient {
  readonly #window: WidgetComponent;
  readonly #speech: SpeechInput;
  readonly #uploads: Uploads;
  readonly #initialMessages: InitialMessages;
  readonly #unmount: () => void;
  /** The latest answer of the server, and to what. It also holds what fits a longer text. */
  #knownSuggestions: readonly [query: string, suggestions: readonly string[]] = ['', []];
  /** The user has seen the window, so the assistant may be told about them. */
  #isExpanded: boolean;
  /** The conversation has ended, and the next one needs a new line. */
  #isEnded = false;

  constructor(settings: Omit<ChatSettings, 'enableHeadless'>, platform: WidgetPlatform, services: ChatServices = {}) {
    super(settings, platform, services);
    const { conversation, core, events, settings: merged } = this.parts;
    const { clientAuthEnabled, embedded, enableAttachmentSecurity, initMessageOptions, openChatOnLoad } = merged;
    this.#isExpanded = embedded || openChatOnLoad || initMessageOptions.sendAt === 'init';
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
        // It may say why the user couldn't speak before.
        this.#window.hideNotice();
        void this.#speech.toggle(isOn);
      },
      onTyping: (isTyping) => events.trigger('typing', isTyping),
      onUnread: (count) => this.#tellUnread(count),
      // The window shows why an upload has failed.
      onUpload: (file, maxSize) => void this.#uploads.upload(file, maxSize).catch(() => {}),
      onWrite: (text) => {
        this.#speech.write(text);
        // An embedded window stays open when a conversation ends. Who writes there begins the next one.
        if (this.#isEnded) this.#reconnect();
      },
    });
    const renderer = new WidgetRenderer({
      window: this.#window,
      onRetry: () => this.#reconnect(),
      onOpen: () => this.#greet(),
      getAuthToken: clientAuthEnabled && enableAttachmentSecurity ? () => core.getAuthToken() : undefined,
    });
    const parts = { ...this.parts, renderer, window: this.#window, geolocation: platform.geolocation };
    this.#speech = new SpeechInput(parts);
    this.#uploads = new Uploads(parts);
    this.#initialMessages = new InitialMessages(parts);
    conversation.showIn(renderer);
    this.applyStyleSettings();
    this.#unmount = mountWidget(this.#window);
    if (openChatOnLoad) this.#window.util.after(0, () => this.openChat());
  }

  protected override get panel(): HTMLElement {
    return this.#window.panel;
  }

  override openChat(): void {
    const wasOpen = this.isChatOpened();
    this.#isExpanded = true;
    this.#window.open();
    if (this.#isEnded) this.#reconnect();
    else if (!wasOpen) this.#greet();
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

  /** "unreadCount" tells of changes. */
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
    if (areGiven('setUserInputPlaceholder', { 'placeholder text': text }))
      this.#window.footer.setUserInputPlaceholder(text);
  }

  /** Also shows them above the input. */
  override async getSuggestions(query: string): Promise<readonly string[]> {
    const [knownQuery, known] = this.#knownSuggestions;
    const isKnown = this.parts.settings.enableAutocompleteClientCache && query.startsWith(knownQuery);
    const fitting = isKnown ? known.filter((text) => text.toLowerCase().includes(query.toLowerCase())) : [];
    const suggestions = fitting.length > 0 ? fitting : await super.getSuggestions(query);
    if (suggestions !== fitting) this.#knownSuggestions = [query, suggestions];
    this.#window.footer.displaySuggestions(suggestions);
    return suggestions;
  }

  /** Shows how the upload goes. Its message follows as "message:sent". */
  override async sendAttachment(file: File): Promise<ChatMessage | undefined> {
    return areGiven('sendAttachment', { file }) ? this.#uploads.upload(file) : undefined;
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

  /** Takes the window out of the page, too. */
  override async destroy(): Promise<void> {
    this.#speech.destroy();
    this.#window.destroy();
    this.#unmount();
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
    // The window shows that it failed.
    this.connect().catch(() => {});
  }

  #greet(): void {
    if (this.#isExpanded) void this.#initialMessages.send();
  }

  #endConversation(): void {
    this.endChat().catch((error: unknown) => report('The conversation could not be ended', error));
  }

  #tellUnread(count: number): void {
    this.#window.setUnread(count);
    this.parts.events.trigger('unreadCount', count);
  }
}
