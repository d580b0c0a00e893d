import { Runtime } from '../../runtime/runtime.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import type { BotConversation } from '../contract/botConversation.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import { type BotUserAction, PickOneUserAction } from '../contract/userActions.ts';
import { BotEntity, BotUserActionType } from '../contract/vocabulary.ts';

const { PICK_ONE, PICK_ONE_IN_CONTEXT } = BotUserActionType;

/** Manages open questions. The last one is the one that the user sees. */
export class BotConversationHandler {
  #turns: BotConversation[] = [];
  userAction: BotUserAction | undefined;
  /** Number of retries in a row that haven't found anything. */
  conversationRepeatCount = 0;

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

  /** Asks the user a question, which stays open until it's answered. */
  ask(turn: BotConversation, result: BotQueryResult = turn.response): BotQueryResult {
    turn.question ??= result.userAction?.type;
    this.#turns.push(turn);
    this.userAction = result.userAction;
    return result;
  }

  /** Returns the open question again. Undefined if there is none. */
  repeatQuestion(): BotQueryResult | undefined {
    const shownResult = this.getLastConversation()?.response;
    if (!shownResult || shownResult.userAction) return shownResult;
    return Object.assign(shownResult.clone(), { userAction: this.userAction });
  }

  resetLastConversation(): void {
    this.#turns.pop();
    this.userAction = this.getLastConversation()?.response.userAction;
  }

  /** Restores questions that were closed too early. */
  reopen(turns: readonly BotConversation[], userAction: BotUserAction | undefined): void {
    this.#turns = [...turns];
    this.userAction = userAction;
  }

  resetConversation(): void {
    this.#turns = [];
    this.userAction = undefined;
    this.conversationRepeatCount = 0;
  }
}

/** Asks which of the found records the user means. */
export function handlePickOneRowAction(turn: BotConversation, isInContext = false): BotQueryResult {
  const { request, response, botResponse } = turn;
  const result = response.clone();
  const action =
    response.userAction instanceof PickOneUserAction ? response.userAction : new PickOneUserAction(PICK_ONE);
  result.userAction = Object.assign(action, {
    startIndex: 1,
    endIndex: response.getRows()?.rows.length ?? 0,
    userRelevantSearch: request.userRelevantSearch,
    utterance: request.utterance,
    searchText: result.searchText,
    resourceOriginalString: request.botResource?.resourceOriginalString,
    entityMatch: botResponse?.entityMatches[BotEntity.VK_STANDARD_OBJECT_ENTITY],
    getInContext: isInContext,
  });
  result.deviceAction = undefined;
  // The user can still ask for "the third one" after choosing the second.
  BotMultiRowContextHandler.getInstance().setContextByResponse(response, request);
  return BotConversationHandler.getInstance().ask(turn, result);
}

/** Asks a question, which stays open until the user answers it. Returns the result to show. */
export function handleConversation(turn: BotConversation, question: BotUserActionType): BotQueryResult {
  if (question === PICK_ONE || question === PICK_ONE_IN_CONTEXT) {
    return handlePickOneRowAction(turn, question === PICK_ONE_IN_CONTEXT);
  }
  turn.question = question;
  return BotConversationHandler.getInstance().ask(turn);
}
