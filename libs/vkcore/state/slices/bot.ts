import { inMember, patch } from '../change.ts';
import { type Answer, phasesOf, type SliceEntry } from '../fetching.ts';
import { createReducer } from '../reducer.ts';

/** A message in the chat with the assistant. The ID is its creation time. */
export interface ChatMessage {
  readonly id: string;
}

interface Messages extends SliceEntry<readonly ChatMessage[]> {
  /** True while the assistant is answering. */
  readonly waitingForResponse?: boolean;
  /** True if the chat client is connected. Undefined while it's starting. */
  readonly isInitialized?: boolean | undefined;
}

export interface BotState {
  readonly messages?: Messages;
}

const initial: BotState = {};
const phases = phasesOf<readonly ChatMessage[]>();
const member = inMember(initial);
const messages = <Action>(valuesOf: (action: Action) => Messages) => member('messages', patch(valuesOf));

export const botReducer = createReducer(initial, {
  BOT_MESSAGE_LOADING: messages(phases.loading),
  BOT_MESSAGE_SUCCESS: member(
    'messages',
    (current: Messages | undefined, { data }: Answer<ChatMessage>): Messages => ({
      ...current,
      ...phases.success({ data: [...(current?.data ?? []), data] }),
    }),
  ),
  BOT_MESSAGE_ERROR: messages(phases.failure),
  BOT_WAITING_FOR_RESPONSE: messages(({ waitingForResponse }: { readonly waitingForResponse: boolean }) => ({
    waitingForResponse,
  })),
  FETCH_BOT_MESSAGES_SUCCESS: messages(phases.success),
  DELETE_BOT_MESSAGES: messages(() => ({ data: [] })),
  BOT_INITIALIZED: messages(({ isInitialized }: { readonly isInitialized: boolean | undefined }) => ({
    isInitialized,
  })),
});
