import { Runtime } from '../../runtime/runtime.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import type { BotConversation } from '../contract/botConversation.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import { type BotUserAction, PickOneUserAction } from '../contract/userActions.ts';
import { BotEntity, BotUserActionType } from '../contract/vocabulary.ts';

const { PICK_ONE, PICK_ONE_IN_CONTEXT } = BotUserActionType;

/** Keeps the questions that wait for an answer. The last one is the one that the user sees. */
export class BotConversationHandler {
  #turns: BotConversation[] = [];
  userAction: BotUserAction | undefined;
  /** How many answers to a request to try again have found nothing either. */
  conversationRepeatCount = 0;
  /** Told when the talk is over, however it ends. */
  readonly ended = new Set<() => void>();

  static getInstance(): BotConversationHandler {
    return Runtime.current.getOfUser(BotConversationHandler);
  }

  get turns(): readonly BotConversation[] {
    return this.#turns;
  }

  isInConversation(): boolean {
    return this.#turns.length > 0;
  }

  getLastConversation(): BotConversation | undefined {
    return this.#turns.at(-1);
  }

  /** Asks the user, and waits for the answer. */
  ask(turn: BotConversation, result: BotQueryResult = turn.response): BotQueryResult {
    this.#turns.push(turn);
    this.userAction = result.userAction;
    return result;
  }

  resetLastConversation(): void {
    this.#turns.pop();
    this.userAction = this.getLastConversation()?.response.userAction;
  }

  resetConversation(): void {
    this.#turns = [];
    this.userAction = undefined;
    this.conversationRepeatCount = 0;
    for (const listener of [...this.ended]) listener();
  }
}

/** Asks which of the records found is meant. */
export function handlePickOneRowAction(turn: BotConversation, isInContext = false): BotQueryResult {
  const { request, response, botResponse } = turn;
  const result = response.clone();
  const action =
    response.userAction instanceof PickOneUserAction ? response.userAction : new PickOneUserAction(PICK_ONE);
  result.userAction = Object.assign(action, {
    startIndex: 1,
    endIndex: response.getRows()?.getRowCount() ?? 0,
    userRelevantSearch: request.userRelevantSearch,
    utterance: request.utterance,
    searchText: result.searchText,
    resourceOriginalString: request.botResource?.resourceOriginalString,
    entityMatch: botResponse?.entityMatches[BotEntity.VK_STANDARD_OBJECT_ENTITY],
    getInContext: isInContext,
  });
  result.deviceAction = undefined;
  // "The third one" can be asked for after the second was chosen.
  BotMultiRowContextHandler.getInstance().setContextByResponse(response, request, botResponse?.entityMatches);
  return BotConversationHandler.getInstance().ask(turn, result);
}

/** The one way to ask a question: its turn waits until the user answers, and what comes back is what is shown. */
export function handleConversation(turn: BotConversation, question: BotUserActionType): BotQueryResult {
  if (question === PICK_ONE || question === PICK_ONE_IN_CONTEXT) {
    return handlePickOneRowAction(turn, question === PICK_ONE_IN_CONTEXT);
  }
  return BotConversationHandler.getInstance().ask(turn);
}
