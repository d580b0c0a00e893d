import type { ChatMessage, ConversationMessage, Payload } from '../core/messages.ts';
import type { SpeechOutput, VoicePreference } from '../core/services.ts';
import type { ChatStrings } from './strings.ts';

/** Lets the host change messages before they are sent or shown. */
export interface ChatDelegate {
  /** Returning undefined cancels the message. */
  readonly beforeSend?: (message: ChatMessage) => ChatMessage | undefined;
  readonly beforePostbackSend?: (message: ChatMessage) => ChatMessage | undefined;
  readonly beforeDisplay?: (message: ConversationMessage) => ConversationMessage;
  /** Resolving with undefined keeps the conversation open. */
  readonly beforeEndConversation?: (message: ChatMessage) => Promise<ChatMessage | undefined>;
}

/** A language tag, or null for automatic detection. */
export type ChatLanguage = string | null;

export interface MultiLangChat {
  readonly supportedLangs?: readonly { readonly lang: string; readonly label?: string }[];
  readonly primary?: ChatLanguage;
}

export type IconName =
  | 'avatarAgent'
  | 'avatarBot'
  | 'avatarUser'
  | 'clearHistory'
  | 'close'
  | 'collapse'
  | 'download'
  | 'error'
  | 'expandImage'
  | 'externalLink'
  | 'fileAudio'
  | 'fileGeneric'
  | 'fileImage'
  | 'fileVideo'
  | 'keyboard'
  | 'language'
  | 'launch'
  | 'logo'
  | 'mic'
  | 'rating'
  | 'send'
  | 'shareMenu'
  | 'shareMenuAudio'
  | 'shareMenuFile'
  | 'shareMenuLocation'
  | 'shareMenuVisual'
  | 'ttsOff'
  | 'ttsOn'
  | 'typingIndicator';

/** Older settings for single icons, each with the name that it has in `icons`. */
export const olderIcons = [
  ['agentAvatar', 'avatarAgent'],
  ['botIcon', 'avatarBot'],
  ['personIcon', 'avatarUser'],
  ['audioIcon', 'fileAudio'],
  ['imageIcon', 'fileImage'],
  ['fileIcon', 'fileGeneric'],
  ['videoIcon', 'fileVideo'],
  ['clearMessageIcon', 'clearHistory'],
  ['closeIcon', 'collapse'],
  ['downloadIcon', 'download'],
  ['errorIcon', 'error'],
  ['expandImageIcon', 'expandImage'],
  ['keyboardIcon', 'keyboard'],
  ['logoIcon', 'logo'],
  ['botButtonIcon', 'launch'],
  ['micIcon', 'mic'],
  ['sendIcon', 'send'],
  ['attachmentIcon', 'shareMenu'],
  ['audioResponseOffIcon', 'ttsOff'],
  ['audioResponseOnIcon', 'ttsOn'],
  ['chatBubbleIcon', 'typingIndicator'],
] as const satisfies readonly (readonly [string, IconName])[];

type OlderIconSettings = Readonly<Partial<Record<(typeof olderIcons)[number][0], string>>>;

export interface WebViewConfig {
  readonly accessibilityTitle?: string;
  readonly closeButtonIcon?: string;
  readonly closeButtonLabel?: string;
  readonly closeButtonType?: 'icon' | 'label' | 'iconWithLabel';
  readonly errorInfoBar?: boolean;
  readonly errorInfoDismissLabel?: string;
  readonly errorInfoText?: string;
  readonly referrerPolicy?: string;
  readonly sandbox?: readonly string[];
  readonly size?: 'full' | 'tall';
  readonly title?: string;
}

/** Defines how links in messages open. */
export interface LinkHandler {
  /** Called on each click, with the link as `this`. */
  readonly onclick?: (event: Event) => unknown;
  /** Name of the window or frame. */
  readonly target?: string;
}

/** An entry that the host adds to the share menu. */
export interface ShareMenuItem {
  readonly type: string;
  readonly label?: string;
  readonly icon?: string;
  /** In kilobytes. */
  readonly maxSize?: number;
}

/** The host's own video site, whose videos can play inside messages. */
export interface VideoHub {
  /** Host in links to videos: "https://<host>/media/.../<id>". */
  readonly host: string;
  /** Address of the page that plays a video. It receives the id as the parameter "entry_id". */
  readonly player: string;
}

interface ConnectionSettings {
  readonly enableSecureConnection: boolean;
  readonly enableLongPolling: boolean;
  /** In seconds. */
  readonly reconnectInterval: number;
  readonly reconnectMaxAttempts: number;
  /** Whether the host's token generator authenticates users. */
  readonly clientAuthEnabled: boolean;
  readonly enableAttachment: boolean;
  readonly enableAttachmentSecurity: boolean;
  /** Shows no window. The host displays the conversation itself. */
  readonly enableHeadless: boolean;
}

interface SpeechSettings {
  readonly enableSpeech: boolean;
  readonly speechLocale: string;
  /** Sends recognized text immediately instead of leaving it in the input. */
  readonly enableSpeechAutoSend: boolean;
  readonly enableBotAudioResponse: boolean;
  readonly initBotAudioMuted: boolean;
}

interface ConversationSettings {
  readonly enableLocalConversationHistory: boolean;
  /** Maximum number of stored messages per user. */
  readonly messageCacheSizeLimit: number;
  readonly storageType: string;
  readonly enableTabsSync: boolean;
  readonly enableDefaultClientResponse: boolean;
  /** In seconds, like the next two. */
  readonly defaultGreetingTimeout: number;
  readonly defaultWaitMessageInterval: number;
  readonly typingIndicatorTimeout: number;
  readonly enableEndConversation: boolean;
  readonly disablePastActions: 'all' | 'postback' | 'none';
  readonly initMessageOptions: { readonly sendAt: 'expand' | 'init' };
  readonly enableAutocomplete: boolean;
  readonly enableAutocompleteClientCache: boolean;
}

interface WidgetSettings {
  /** Prefix of all CSS classes, ids and storage keys. */
  readonly name: string;
  readonly locale: string;
  readonly theme: 'classic' | 'default' | 'fernwick-dark';
  readonly fontFamily: string;
  readonly width: string;
  readonly embedded: boolean;
  readonly openChatOnLoad: boolean;
  readonly enableHeaderActionCollapse: boolean;
  readonly enableClearMessage: boolean;
  readonly showConnectionStatus: boolean;
  readonly showPrevConvStatus: boolean;
  readonly showTypingIndicator: boolean;
  readonly conversationBeginPosition: 'bottom' | 'top';
  readonly focusOnNewMessage: 'input' | 'action';
  readonly displayActionsAsPills: boolean;
  readonly embeddedVideo: boolean;
  readonly openLinksInNewWindow: boolean;
  readonly webViewConfig: WebViewConfig;
  readonly enableTimestamp: boolean;
  readonly timestampMode: 'default' | 'relative' | 'absolute';
  readonly shareMenuItems: readonly (string | ShareMenuItem)[];
}

export type DefaultedSettings = ConnectionSettings & SpeechSettings & ConversationSettings & WidgetSettings;

export interface OptionalSettings {
  /** Passed to the server when the socket opens. */
  readonly channel?: string;
  readonly ttsService?: SpeechOutput;
  readonly skillVoices?: readonly VoicePreference[];
  /** Sent once when the window first opens. */
  readonly initUserProfile?: Readonly<Record<string, unknown>>;
  readonly initUserHiddenMessage?: string | Payload;
  readonly multiLangChat?: MultiLangChat;
  readonly delegate?: ChatDelegate;
  /** Colors by the name of their CSS variable, in camel case. */
  readonly colors?: Readonly<Record<string, string>>;
  readonly icons?: Readonly<Partial<Record<IconName, string>>>;
  readonly position?: Readonly<Partial<Record<'top' | 'left' | 'right' | 'bottom', string>>>;
  /** Id of the element that contains an embedded window. */
  readonly targetElement?: string;
  readonly enableDraggableButton?: boolean;
  readonly customHeaderElementId?: string;
  /** Ids of host elements that are moved into the window. */
  readonly embedTopStickyId?: string;
  readonly embedTopScrollId?: string;
  readonly embedBottomScrollId?: string;
  readonly embedBottomStickyId?: string;
  readonly linkHandler?: LinkHandler;
  readonly videoHub?: VideoHub;
  /**
   * Hosts from which the page's content security policy allows images, media and frames. Other content is shown as
   * links. If undefined, everything is allowed. Include the page's own host only if the policy allows framing it.
   */
  readonly contentHosts?: readonly string[];
  readonly timestampFormat?: string | Intl.DateTimeFormatOptions;
  readonly messagePadding?: string;
  readonly chatBubbleIconHeight?: string;
  readonly chatBubbleIconWidth?: string;
}

/** Settings that the host, which is the page that embeds the chat, passes to the client. */
export interface ChatSettings extends Partial<DefaultedSettings>, OptionalSettings, OlderIconSettings {
  /** The server's host. */
  readonly URI: string;
  /** With client authentication, the token determines the channel and the user. */
  readonly channelId?: string;
  readonly userId?: string;
  readonly i18n?: Readonly<Record<string, Partial<ChatStrings>>>;
}

/** The host's settings merged with the defaults. */
export interface MergedSettings extends DefaultedSettings, OptionalSettings {
  readonly URI: string;
  readonly channelId: string;
  readonly userId: string;
  /** Texts by lower-case locale. Each locale has all texts. */
  readonly i18n: Readonly<Record<string, ChatStrings>>;
}
