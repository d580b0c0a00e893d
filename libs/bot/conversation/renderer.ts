import type { ConversationMessage } from '../core/messages.ts';
import type { ConnectionState } from '../core/transport.ts';
import type { ChatStrings } from '../sdk/strings.ts';

/** A message with the time at which it was stored. */
export type DatedMessage = ConversationMessage & { readonly date: Date };

export interface MessagesShown {
  /** Whether they come from the stored history. */
  readonly areRestored: boolean;
}

export interface UploadError {
  readonly title: string;
  readonly description: string;
}

/**
 * The chat window as the conversation sees it. A headless client has none, so the conversation neither waits for it nor
 * asks it anything: it reports what happened, and the window takes care of scrolling, focus and timestamps.
 */
export interface ConversationRenderer {
  /** Adds messages below the others. None of them was shown before. */
  showMessages(messages: readonly DatedMessage[], shown: MessagesShown): void;
  /** Removes all messages. The typing cue stays. */
  clear(): void;
  setTyping(isTyping: boolean): void;
  /** Controls that need the connection are disabled without it. */
  setConnectionState(state: ConnectionState): void;
  /** Reports that connecting failed, and offers to try again. */
  showConnectionError(): void;
  /** Called when the user is about to say something. It may still come to nothing. */
  prepareToSend(): void;
  /** Shows a notice outside the conversation, which disappears by itself. */
  showNotice(text: string): void;

  /** Shows that a file is being uploaded. `id` identifies it in later calls. */
  showUpload(id: string, fileName: string): void;
  /** Without an error the upload succeeded, and its message follows. */
  endUpload(id: string, error?: UploadError): void;
  /** Whether the user's position is being determined. */
  setLocating(isLocating: boolean): void;

  setRecording(isRecording: boolean): void;
  /** Replaces the input's text by what has been recognised so far. */
  setRecognizedText(text: string): void;
  /** The loudness of each frequency while the user speaks, 0 to 255. */
  showFrequencies(frequencies: Uint8Array): void;

  /** Changes the language of everything on screen. */
  setStrings(strings: ChatStrings, locale: string | null): void;
}
