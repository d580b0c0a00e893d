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

/** The names by which hosts set icons before there were `icons`, and what they fill there. */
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

/** How links in messages open. */
export interface LinkHandler {
  /** Called on each click, with the link as "this". */
  readonly onclick?: (event: Event) => unknown;
  /** The name of the window or frame. */
  readonly target?: string;
}

/** An entry of the share menu that the host adds. */
export interface ShareMenuItem {
  readonly type: string;
  readonly label?: string;
  readonly icon?: string;
  /** Kilobytes. */
  readonly maxSize?: number;
}

/** A site of the host's own whose films can play inside messages. */
export interface VideoHub {
  /** The host of the links that lead to films: "https://<host>/media/.../<id>". */
  readonly host: string;
  /** The address of the page that plays a film. It receives the id as the parameter "entry_id". */
  readonly player: string;
}

interface ConnectionSettings {
  readonly enableSecureConnection: boolean;
  readonly enableLongPolling: boolean;
  /** Seconds. */
  readonly reconnectInterval: number;
  readonly reconnectMaxAttempts: number;
  /** Users are authenticated by the host's token generator. */
  readonly clientAuthEnabled: boolean;
  readonly enableAttachment: boolean;
  readonly enableAttachmentSecurity: boolean;
  /** Shows no window; the host displays the conversation itself. */
  readonly enableHeadless: boolean;
}

interface SpeechSettings {
  readonly enableSpeech: boolean;
  readonly speechLocale: string;
  /** Sends recognised text at once instead of leaving it in the input. */
  readonly enableSpeechAutoSend: boolean;
  readonly enableBotAudioResponse: boolean;
  readonly initBotAudioMuted: boolean;
}

interface ConversationSettings {
  readonly enableLocalConversationHistory: boolean;
  /** Messages kept for each user. */
  readonly messageCacheSizeLimit: number;
  readonly storageType: string;
  readonly enableTabsSync: boolean;
  readonly enableDefaultClientResponse: boolean;
  /** This and the next two in seconds. */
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
  /** Prefix of every class, id and storage key. */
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

/** Settings that have a default. */
export type DefaultedSettings = ConnectionSettings & SpeechSettings & ConversationSettings & WidgetSettings;

/** Settings without a default. */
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
  /** Keyed by the name of the style variable in camel case. */
  readonly colors?: Readonly<Record<string, string>>;
  readonly icons?: Readonly<Partial<Record<IconName, string>>>;
  readonly position?: Readonly<Partial<Record<'top' | 'left' | 'right' | 'bottom', string>>>;
  /** The id of the element that holds an embedded window. */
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
   * The hosts from which the page's content policy lets pictures, recordings and frames load. Messages show links to what
   * lies elsewhere. Without this setting, everything may load. The page's own host is listed only if it may be framed.
   */
  readonly contentHosts?: readonly string[];
  readonly timestampFormat?: string | Intl.DateTimeFormatOptions;
  readonly messagePadding?: string;
  readonly chatBubbleIconHeight?: string;
  readonly chatBubbleIconWidth?: string;
}

/** What a host passes to the client. */
export interface ChatSettings extends Partial<DefaultedSettings>, OptionalSettings, OlderIconSettings {
  /** The server's host. */
  readonly URI: string;
  /** With client authentication, channel and user are taken from the token. */
  readonly channelId?: string;
  readonly userId?: string;
  readonly i18n?: Readonly<Record<string, Partial<ChatStrings>>>;
}

/** The host's settings over the defaults, as all parts of the client read them. */
export interface MergedSettings extends DefaultedSettings, OptionalSettings {
  readonly URI: string;
  readonly channelId: string;
  readonly userId: string;
  /** Keyed by lower-case locale. Every locale has every text. */
  readonly i18n: Readonly<Record<string, ChatStrings>>;
}
