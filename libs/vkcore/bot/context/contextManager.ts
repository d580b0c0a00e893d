import type { Row } from '../../model/row.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotMultiRowContextHandler } from './multiRowContext.ts';

/** How long "it" refers to a record, in milliseconds. */
export const LIFETIME = 12 * 60 * 60 * 1000;

/** The subject of a conversation: an answer, and the request that led to it. */
export interface BotContext {
  readonly request: BotQueryRequest;
  /** Its rows can be replaced, for example when the user opens another page. */
  readonly response: BotQueryResult;
}

interface BotContextRecord {
  /** Undefined when the last answer for the type was a list. */
  readonly context: BotContext | undefined;
  readonly createdDate: number;
}

/**
 * Remembers the records that the conversation is about, one for each object type, so that "call her" refers to
 * somebody.
 */
export class BotContextManager {
  /** The type of the latest answer is the last one. */
  readonly contextMap = new Map<string, BotContextRecord>();
  /** The record with which the assistant was opened. */
  parentContext: BotContext | undefined;
  lastContextResource: string | undefined;
  /** Types in the last sentence that wasn't understood. "It" can mean such a record instead of the selected one. */
  unknownTypes: readonly string[] = [];
  /** Type of the new record that is in a form, or that the user has discarded. "Make it Friday" can still mean that. */
  unsavedType: string | undefined;
  /** The last person if "him" can mean somebody else by now. Undefined if it can't. */
  doubtfulPeople: readonly Row[] | undefined;
  /** True as long as the selected record is the one that the user has just saved. */
  isJustSaved = false;
  #current: BotContextRecord | undefined;

  static getInstance(): BotContextManager {
    return Runtime.current.getOfUser(BotContextManager);
  }

  setResourceContext(resource: string, context: BotContext | undefined): void {
    this.contextMap.delete(resource);
    this.contextMap.set(resource, { context, createdDate: Date.now() });
    if (context) this.lastContextResource = resource;
  }

  setContext(context: BotContext | undefined): void {
    this.#current = { context, createdDate: Date.now() };
    this.lastContextResource = context?.request.resource ?? this.lastContextResource;
  }

  /** Whether the last answer with records contained a single one, not a list. */
  get isCurrent(): boolean {
    return this.#current?.context !== undefined;
  }

  /** When the last answer with a single record was given. */
  get currentSince(): number | undefined {
    return this.#current?.createdDate;
  }

  /** Returns the context of an object type, or of the last answer. It can have expired. */
  getContext(resource?: string): BotContext | undefined {
    if (resource !== undefined) return this.contextMap.get(resource)?.context;
    const last = this.lastContextResource;
    return this.#current?.context ?? (last === undefined ? undefined : this.contextMap.get(last)?.context);
  }

  /**
   * An answer with one record becomes the context. A list clears the context, and an empty answer doesn't change it.
   */
  setContextByResponse(response: BotQueryResult, request: BotQueryRequest): void {
    const count = response.getRows()?.rows.length ?? 0;
    if (count === 0) return;
    BotMultiRowContextHandler.getInstance().emptyContext = undefined;
    this.#forgetUnselected();
    this.isJustSaved = false;
    const context = count === 1 ? { request, response } : undefined;
    this.setContext(context);
    if (response.resource !== undefined) this.setResourceContext(response.resource, context);
  }

  setParentContextByResponse(response: BotQueryResult, request: BotQueryRequest): void {
    this.setContextByResponse(response, request);
    this.parentContext = response.resource === undefined ? undefined : this.getContext(response.resource);
  }

  /** Returns the record in context, unless it has expired. */
  getContextRow(resource?: string): Row | undefined {
    return this.isContextExpired(resource) ? undefined : this.getContext(resource)?.response.getRows()?.rows[0];
  }

  isContextExpired(resource?: string): boolean {
    const since = resource === undefined ? this.#current?.createdDate : this.contextMap.get(resource)?.createdDate;
    return since !== undefined && since + LIFETIME < Date.now();
  }

  /** Keeps the record with which the assistant was opened. */
  resetContext(): void {
    this.resetPreviousContext();
    this.contextMap.clear();
  }

  resetPreviousContext(): void {
    this.#forgetUnselected();
    this.#current = undefined;
    this.lastContextResource = undefined;
  }

  #forgetUnselected(): void {
    this.unknownTypes = [];
    this.unsavedType = undefined;
    this.doubtfulPeople = undefined;
  }
}
