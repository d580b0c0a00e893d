import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { BotEntities, EntityValue, IBotResponse } from '../contract/botResponse.ts';
import { escapePattern, hasWholeWord } from '../language/phrases.ts';
import { type BotContext, BotContextManager } from './contextManager.ts';

interface BotListContext extends BotContext {
  readonly entityMatches: Readonly<Record<string, readonly EntityValue[]>> | undefined;
}

interface BotSearchContext extends BotContext {
  /** The customer or other record whose records were searched, as in "tasks for Kerrigan Cold Storage". */
  readonly owner: Row | undefined;
}

/** Remembers the last list, so that the user can filter it or choose from it. */
export class BotMultiRowContextHandler {
  #context: BotListContext | undefined;
  /**
   * True if nothing else has been shown since this list. Only then can the user filter the list by words. Choosing from
   * the list by number stays possible.
   */
  isLatest = false;
  /** Key of the record that the user has chosen from the list last. "The next one" follows it, also after a call. */
  chosenKey: string | undefined;
  /** The last search, even if it found one record or none. Follow-ups such as "and next week?" refine it. */
  #lastSearch: BotSearchContext | undefined;
  /** True if nothing else has been shown since the last search. */
  isSearchLatest = false;
  /** Analysis of the last utterance, if it was a question about one name. "And Kerrigan?" repeats it. */
  lastQuestion: IBotResponse | undefined;
  /** The last change of a listed record, without the words that choose it. "And the second one" repeats it. */
  lastChange: IBotResponse | undefined;
  /** The last request for a new record. "And one for Monday" repeats it. */
  lastCreation: IBotResponse | undefined;
  /** The field that the last question was about. After "what's the probability", "make it 60" changes it. */
  lastField: string | undefined;
  /** True right after the user has left the form of a change without saving. */
  hasLeftChange = false;
  /** The type of part that the last request has added to a record, such as a note. "Add another" adds one, too. */
  lastAddedChild: string | undefined;
  /** Days and periods of the last search. "And the tasks?" keeps them. */
  lastPeriods: BotEntities | undefined;
  /**
   * Day and time of a recent question whether the user is free. An appointment without a day of its own gets them.
   * `age` is the number of utterances since then.
   */
  freeMoment: { readonly moment: BotEntities; readonly age: number } | undefined;

  static getInstance(): BotMultiRowContextHandler {
    return Runtime.current.getOfUser(BotMultiRowContextHandler);
  }

  /** Forgets everything to which a follow-up could refer: the list, but also the day in "am I free on Friday". */
  static forgetAll(): void {
    Runtime.current.set(BotMultiRowContextHandler, new BotMultiRowContextHandler());
  }

  setContextByResponse(
    response: BotQueryResult,
    request: BotQueryRequest,
    entityMatches?: Readonly<Record<string, readonly EntityValue[]>>,
  ): void {
    this.#context = { request, response, entityMatches };
    this.chosenKey = undefined;
    this.setLastSearch(response, request);
  }

  /**
   * Remembers a search, so that follow-ups can refine it. Changes and questions about a named record, such as "when is
   * the revised quote due", don't replace the search before them.
   */
  setLastSearch(response: BotQueryResult, request: BotQueryRequest): void {
    const { method, utterance, recordName, child, deviceAction, isFieldQuery, requestedFields } = request;
    const isSearch = method === 'GET' && !child && !deviceAction && !isFieldQuery && requestedFields.length === 0;
    const [first, ...others] = response.getRows()?.rows ?? [];
    // "Leads in Fermoy" is a search, even if it only finds "Blast freezing for Fermoy Cider".
    const isFiltered =
      !utterance ||
      new RegExp(`\\b(?:in|around|near|from|for|with|at) (?:the )?${escapePattern(recordName ?? '')}`, 'i').test(
        utterance,
      );
    // "Dungarvan deals" is a search, too, but "who's the buyer at Fermoy Fish Market" asks for a person.
    const isList = request.botResource?.isSingular === false && /^\p{L}+$/u.test(request.resourceOriginalString ?? '');
    const isNamed =
      first &&
      !isList &&
      recordName &&
      others.length === 0 &&
      !isFiltered &&
      hasWholeWord(first.getPrimaryDisplayAttributeName(), recordName);
    // After "deals in Cork", "who's the contact on the first one" is about one of them.
    const isAboutListed =
      request.botResource?.isSingular &&
      others.length === 0 &&
      response.parentResource !== undefined &&
      response.parentResource === this.#lastSearch?.response.resource;
    if (!isSearch || isNamed || isAboutListed) return;
    const { parentResource, parentRecordName } = response;
    const row = parentResource ? BotContextManager.getInstance().getContextRow(parentResource) : undefined;
    const owner = row?.getPrimaryDisplayAttributeName() === parentRecordName ? row : undefined;
    this.#lastSearch = { request, response, owner };
  }

  /**
   * Makes a list of records that the user has created one after the other, so that "cancel the first one" doesn't mean
   * the last one. Call this before the new record becomes the context.
   */
  listCreated(response: BotQueryResult, request: BotQueryRequest): void {
    const { lastSaved, isFresh } = BotContextManager.getInstance();
    const last = isFresh && lastSaved?.request.method === 'CREATE' ? lastSaved.response.getRows()?.rows[0] : undefined;
    const [row] = response.getRows()?.rows ?? [];
    const resource = row?._getResourceName();
    if (
      !row ||
      !resource ||
      !last ||
      last._getResourceName() !== resource ||
      last.getUniqueKey() === row.getUniqueKey()
    )
      return;
    const listed = this.#context?.response.getRows()?.rows ?? [];
    const earlier = listed.at(-1)?.getUniqueKey() === last.getUniqueKey() ? listed : [last];
    const list = Object.assign(new BotQueryResult(), { resource });
    list.setRows(resource, Object.assign(new CollectionOfRows(), { rows: [...earlier, row], querySuccessful: true }));
    this.#context = { request, response: list, entityMatches: undefined };
    this.chosenKey = row.getUniqueKey();
  }

  get lastSearch(): BotSearchContext | undefined {
    return this.#lastSearch;
  }

  getContext(): BotListContext | undefined {
    return this.#context;
  }

  /** Forgets the shown list. */
  resetContext(): void {
    this.#context = undefined;
    this.chosenKey = undefined;
    this.#lastSearch = undefined;
  }

  /** Returns a function that restores the current list and search, in case the next answer isn't shown. */
  remember(): () => void {
    const [context, lastSearch] = [this.#context, this.#lastSearch];
    const { isLatest, isSearchLatest, chosenKey } = this;
    return () => {
      this.#context = context;
      this.#lastSearch = lastSearch;
      Object.assign(this, { isLatest, isSearchLatest, chosenKey });
    };
  }
}

/**
 * Whether the last answer is a single related record, for example because the user asked for "their contacts", and
 * there is only one. "The first one" and "the last one" then refer to this record, and other numbers to the previous
 * list.
 */
export function isOnlyRelatedRecord(): boolean {
  const contexts = BotContextManager.getInstance();
  const { resource, parentResource } = contexts.getContext()?.response ?? {};
  const listedType = BotMultiRowContextHandler.getInstance().getContext()?.response.resource;
  return contexts.isCurrent && parentResource !== undefined && resource !== listedType;
}

/**
 * Returns the answer from which the user can choose by number: the last list, or the record in context if there was no
 * list.
 */
export function getNumberedAnswer(index?: number): BotContext | undefined {
  const list = BotMultiRowContextHandler.getInstance().getContext();
  const isAboutRecord = index === 1 && isOnlyRelatedRecord();
  if (list?.response.getRows()?.rows.length && !isAboutRecord) return list;
  const contexts = BotContextManager.getInstance();
  return contexts.getContextRow() && contexts.getContext();
}

export const countNumberedRecords = (): number => getNumberedAnswer()?.response.getRows()?.rows.length ?? 0;
