import type { ConversationMessage } from '../core/messages.ts';
import type { ConnectionState } from '../core/transport.ts';
import type { ChatStrings } from '../sdk/strings.ts';

/** A message with the time when the client sent or received it. */
export type DatedMessage = ConversationMessage & { readonly date: Date };

export interface ShowMessagesOptions {
  /** True for messages from the stored history. */
  readonly areRestored: boolean;
}

export interface UploadError {
  readonly title: string;
  readonly description: string;
}

/**
 * The chat window, as seen by the conversation. Headless clients have none, so the conversation never waits for it or
 * reads from it. The conversation only reports events, and the window handles scrolling, focus and timestamps.
 */
export interface ConversationRenderer {
  /** Appends messages that aren't shown yet. */
  showMessages(messages: readonly DatedMessage[], options: ShowMessagesOptions): void;
  /** Removes all messages, but not the typing indicator. */
  clear(): void;
  setTyping(isTyping: boolean): void;
  /** Disables the controls that need a connection while there is none. */
  setConnectionState(state: ConnectionState): void;
  /** Reports that connecting failed, and offers to try again. */
  showConnectionError(): void;
  /** Called when a message or file is about to be sent. Sending may still fail. */
  prepareToSend(): void;
  /** Shows a temporary notice outside the conversation. */
  showNotice(text: string): void;

  /** Shows that a file is being uploaded. `id` identifies the upload in later calls. */
  showUpload(id: string, fileName: string): void;
  /** Without an error, the upload has succeeded and its message follows. */
  endUpload(id: string, error?: UploadError): void;
  /** Shows whether the user's location is being determined. */
  setLocating(isLocating: boolean): void;

  setRecording(isRecording: boolean): void;
  /** Replaces the text of the input with the text recognized so far. */
  setRecognizedText(text: string): void;
  /** Loudness of each frequency while the user speaks, from 0 to 255. */
  showFrequencies(frequencies: Uint8Array): void;

  /** Changes the language of all texts in the window. */
  setStrings(strings: ChatStrings, locale: string | null): void;
}
