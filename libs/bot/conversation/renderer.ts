import type { ConversationMessage } from '../core/messages.ts';
import type { ConnectionState } from '../core/transport.ts';
import type { ChatStrings } from '../sdk/strings.ts';

/** A message with the time at which it was stored. */
export type DatedMessage = ConversationMessage & { readonly date: Date };

export interface MessagesShown {
  /** They come from the stored history. */
  readonly areRestored: boolean;
  /** Opens attachments that the server protects. */
  readonly token?: string | undefined;
}

export interface UploadError {
  readonly title: string;
  readonly description: string;
}

/**
 * The window as the conversation sees it. A headless client has none, so the conversation never waits for it and asks it
 * nothing: it tells what happened, and the window decides what becomes of scrolling, focus and timestamps.
 */
export interface ConversationRenderer {
  /** Adds messages below the others. None of them was shown before. */
  showMessages(messages: readonly DatedMessage[], shown: MessagesShown): void;
  /** Removes all messages. The typing cue stays. */
  clear(): void;
  setTyping(isTyping: boolean): void;
  /** The connection drives what can be pressed. */
  setConnectionState(state: ConnectionState): void;
  /** The first attempt to connect was in vain; the user may try again. */
  showConnectionError(): void;
  /** The user is about to send something, so that buttons of earlier messages may be out of date. */
  prepareToSend(): void;
  /** Says something that is no message and goes by itself. */
  showNotice(text: string): void;

  /** A file is on its way. `id` names it in the calls that follow. */
  showUpload(id: string, fileName: string): void;
  /** Without an error it has arrived, and its message follows. */
  endUpload(id: string, error?: UploadError): void;
  /** The position is being looked for. */
  setLocating(isLocating: boolean): void;

  setRecording(isRecording: boolean): void;
  /** Puts what was understood so far into the input; nothing empties it. */
  setRecognizedText(text: string): void;
  /** The loudness of each frequency while the user speaks, 0 to 255. */
  showFrequencies(frequencies: Uint8Array): void;

  /** Everything that is shown changes its language. */
  setStrings(strings: ChatStrings, locale: string | null): void;
}
