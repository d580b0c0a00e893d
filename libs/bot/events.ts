import { Dispatcher } from './core/dispatcher.ts';
import type { ConversationMessage } from './core/messages.ts';
import type { ConnectionState } from './core/transport.ts';

/** Events that a host can listen to. */
export const ChatEvent = {
  CHAT_LANG: 'chatlanguagechange',
  CLICK_AUDIO_RESPONSE_TOGGLE: 'click:audiotoggle',
  CLICK_ERASE: 'click:erase',
  CLICK_VOICE_TOGGLE: 'click:voicetoggle',
  DESTROY: 'destroy',
  CHAT_END: 'chatend',
  MESSAGE: 'message',
  MESSAGE_RECEIVED: 'message:received',
  MESSAGE_SENT: 'message:sent',
  NETWORK: 'networkstatuschange',
  READY: 'ready',
  TYPING: 'typing',
  UNREAD: 'unreadCount',
  WIDGET_CLOSED: 'widget:closed',
  WIDGET_OPENED: 'widget:opened',
} as const;
export type ChatEvent = (typeof ChatEvent)[keyof typeof ChatEvent];

/** Arguments of the listeners, by event. */
export interface ChatEvents {
  /** Null during automatic language detection. */
  readonly chatlanguagechange: readonly [tag: string | null];
  /** Whether answers are read aloud from now on. */
  readonly 'click:audiotoggle': readonly [isOn: boolean];
  readonly 'click:erase': readonly [];
  /** Whether voice input is being switched on. */
  readonly 'click:voicetoggle': readonly [isOn: boolean];
  readonly destroy: readonly [];
  readonly chatend: readonly [];
  /** Follows each "message:received" and "message:sent". */
  readonly message: readonly [message: ConversationMessage];
  readonly 'message:received': readonly [message: ConversationMessage];
  readonly 'message:sent': readonly [message: ConversationMessage];
  readonly networkstatuschange: readonly [state: ConnectionState];
  /** Triggered once, after the first attempt to connect, even if it failed. */
  readonly ready: readonly [];
  readonly typing: readonly [isTyping: boolean];
  readonly unreadCount: readonly [count: number];
  readonly 'widget:closed': readonly [];
  readonly 'widget:opened': readonly [];
}

export type ChatEventDispatcher = Dispatcher<ChatEvents>;

/** Creates a client's event dispatcher. Errors thrown by listeners are passed to `logError`. */
export const generateEventDispatcher = (logError: (text: string, error: unknown) => void): ChatEventDispatcher =>
  new Dispatcher((event, error) => logError(`${event} listener threw error`, error));
