export const MessageType = {
  Attachment: 'attachment',
  Card: 'card',
  Location: 'location',
  Postback: 'postback',
  Raw: 'raw',
  Suggest: 'suggest',
  Text: 'text',
  CloseSession: 'closeSession',
  SessionClosed: 'sessionClosed',
  Table: 'table',
  Form: 'form',
  TableForm: 'tableForm',
} as const;
export type MessageType = (typeof MessageType)[keyof typeof MessageType];

export const ActionType = {
  Call: 'call',
  Location: 'location',
  Postback: 'postback',
  Share: 'share',
  Url: 'url',
  Webview: 'webview',
} as const;
export type ActionType = (typeof ActionType)[keyof typeof ActionType];

export const AttachmentType = { Image: 'image', Video: 'video', Audio: 'audio', File: 'file' } as const;
export type AttachmentType = (typeof AttachmentType)[keyof typeof AttachmentType];

export const SenderType = { Skill: 'bot', User: 'user' } as const;
export type SenderType = (typeof SenderType)[keyof typeof SenderType];

/** A bot answers automatically, an agent is a person. */
export const SkillMessageSource = { Agent: 'AGENT', Bot: 'BOT' } as const;
export type SkillMessageSource = (typeof SkillMessageSource)[keyof typeof SkillMessageSource];

/** A button. Only postbacks return their value to the server. */
export interface Action {
  readonly type: ActionType;
  readonly label: string;
  readonly imageUrl?: string;
  readonly postback?: unknown;
  readonly url?: string;
  readonly phoneNumber?: string;
}

interface PayloadBase {
  readonly actions?: readonly Action[];
  /** Shown below the message. */
  readonly globalActions?: readonly Action[];
  readonly headerText?: string;
  readonly footerText?: string;
  /**
   * Data exchanged between the server and the host application. The client only reads `displayType`, which can turn a
   * question into a star rating.
   */
  readonly channelExtensions?: Readonly<Record<string, unknown>>;
}

export interface TextPayload extends PayloadBase {
  readonly type: 'text';
  readonly text: string;
}

export interface PostbackPayload extends PayloadBase {
  readonly type: 'postback';
  readonly text?: string;
  readonly label?: string;
  readonly postback: unknown;
}

export interface Attachment {
  readonly type: AttachmentType;
  readonly url: string;
  readonly title?: string;
}

export interface AttachmentPayload extends PayloadBase {
  readonly type: 'attachment';
  readonly attachment: Attachment;
}

export interface ChatLocation {
  /** In degrees, like `longitude`. */
  readonly latitude: number;
  readonly longitude: number;
  readonly title?: string;
  readonly url?: string;
}

export interface LocationPayload extends PayloadBase {
  readonly type: 'location';
  readonly location: ChatLocation;
}

export interface Card {
  readonly title: string;
  readonly description?: string;
  readonly imageUrl?: string;
  readonly url?: string;
  readonly actions?: readonly Action[];
}

export interface CardPayload extends PayloadBase {
  readonly type: 'card';
  readonly layout: 'horizontal' | 'vertical';
  readonly cards: readonly Card[];
}

type Alignment = 'left' | 'center' | 'right';

export interface Heading {
  readonly label: string;
  /** In percent of the table's width. */
  readonly width?: number;
  readonly alignment?: Alignment;
}

export interface Field {
  readonly displayType: 'text' | 'link';
  readonly label: string;
  readonly value?: string | number;
  readonly linkLabel?: string;
  readonly alignment?: Alignment;
}

export interface Row {
  readonly fields: readonly Field[];
}

export interface Form extends Row {
  readonly title?: string;
}

interface PagedPayload extends PayloadBase {
  readonly paginationInfo?: { readonly totalCount?: number; readonly rangeSize?: number; readonly status?: string };
}

interface TableParts {
  readonly headings: readonly Heading[];
  readonly rows: readonly Row[];
}

interface FormParts {
  readonly forms: readonly Form[];
  readonly formColumns: 1 | 2;
}

export interface TablePayload extends PagedPayload, TableParts {
  readonly type: 'table';
}

export interface FormPayload extends PagedPayload, FormParts {
  readonly type: 'form';
}

/** Each table row opens the form with the same index. */
export interface TableFormPayload extends PagedPayload, TableParts, FormParts {
  readonly type: 'tableForm';
}

export interface RawPayload extends PayloadBase {
  readonly type: 'raw';
  readonly payload: unknown;
}

/** The client sends "closeSession" to end the conversation, and the server answers with "sessionClosed". */
export interface SessionPayload extends PayloadBase {
  readonly type: 'closeSession' | 'sessionClosed';
}

export type Payload =
  | TextPayload
  | PostbackPayload
  | AttachmentPayload
  | LocationPayload
  | CardPayload
  | TablePayload
  | FormPayload
  | TableFormPayload
  | RawPayload
  | SessionPayload;

export interface SdkMetadata {
  /** Identifies the speech recognition that produced the text. */
  readonly speechId?: string;
  readonly version?: string;
  readonly [name: string]: unknown;
}

/** A message from the user, as it is sent. */
export interface ChatMessage {
  readonly messagePayload: Payload;
  readonly sdkMetadata?: SdkMetadata;
  readonly userId?: string;
}

/**
 * A message from the server. Unlike the user's messages, it has a `source`. The payload is unchecked: code that renders
 * it must handle missing members and sanitize all markup.
 */
export interface SkillMessage {
  readonly messagePayload: Payload;
  readonly source: SkillMessageSource;
  readonly msgId?: string;
  readonly userId?: string;
}

export type ConversationMessage = ChatMessage | SkillMessage;

export const isSkillMessage = (message: ConversationMessage): message is SkillMessage =>
  'source' in message && Boolean(message.source);

/** Input from which a message can be built. */
export type MessageInput = string | Payload | ChatMessage;

export const isObject = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null;

export const isMessagePayload = (value: unknown): value is Payload => isObject(value) && 'type' in value;

export const isPostbackPayload = (value: unknown): value is PostbackPayload =>
  isObject(value) && value.type === MessageType.Postback;

export const buildUserTextMessage = (text: string, speechId?: string): ChatMessage => ({
  messagePayload: { text, type: MessageType.Text },
  ...(speechId && { sdkMetadata: { speechId } }),
});

/** If there is a label, it replaces the text, even if the label is empty. */
export const buildPostbackMessage = (action: Pick<PostbackPayload, 'label' | 'text' | 'postback'>): ChatMessage => ({
  messagePayload: {
    text: ('label' in action ? action.label : action.text) ?? '',
    postback: action.postback,
    type: MessageType.Postback,
  },
});

export const buildUserMessage = (payload: Payload): ChatMessage => ({ messagePayload: payload });

/** Builds a complete message from a caller's input, without validating it. */
export function completeMessage(input: MessageInput, speechId?: string): ChatMessage {
  if (typeof input === 'string') return buildUserTextMessage(input, speechId);
  if (isPostbackPayload(input)) return buildPostbackMessage(input);
  return isMessagePayload(input) ? buildUserMessage(input) : input;
}
