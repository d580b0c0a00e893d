import type { ChatMessage, SdkMetadata, SkillMessage } from './messages.ts';

/** Frames are sent as JSON text in both directions. */
export interface PingFrame {
  readonly state: { readonly type: 'ping' };
}

export interface AuthFrame {
  readonly state: { readonly token: string; readonly tokenType: 'jwt'; readonly type: 'auth' };
}

/** Updates the user's profile on the server. */
export interface ProfileFrame {
  readonly profile: Readonly<Record<string, unknown>>;
  readonly sdkMetadata?: SdkMetadata;
}

export interface SuggestionRequest {
  readonly messagePayload: { readonly query: string; readonly threshold: number; readonly type: 'suggest' };
}

export type SentFrame = PingFrame | AuthFrame | ProfileFrame | SuggestionRequest | ChatMessage;

/** The server's response to a suggestion request. */
export interface SuggestionAnswer {
  readonly suggestions: readonly string[];
}

export type ReceivedFrame = SkillMessage | SuggestionAnswer;

export const pingFrame: PingFrame = { state: { type: 'ping' } };

export const authFrame = (token: string): AuthFrame => ({ state: { token, tokenType: 'jwt', type: 'auth' } });

export const isPing = (frame: SentFrame): boolean => 'state' in frame && frame.state.type === 'ping';
