import type { Row } from '../../model/row.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';

/** After this time, the user no longer refers to what was said before. */
export const CONTEXT_LIFETIME = 12 * 60 * 60 * 1000;
/** After this time, the user has probably moved on to something else. */
const TOPIC_LIFETIME = 10 * 60 * 1000;

/** The subject of a conversation: an answer, and the request that led to it. */
export interface BotContext {
  readonly request: BotQueryRequest;
  /** Its rows can be replaced, for example when the user opens another page. */
  readonly response: BotQueryResult;
}

/** Whether one of the records refers to the other, as a deal to its contact, or a contact to their account. */
export function refersTo(one: Row, other: Row): boolean {
  const hasReference = (from: Row, to: Row) => {
    const key = from.getDefinition().getTypeDefinition().getReferences().get(to._getResourceName())?.sourceKey;
    return key !== undefined && from.get(key) === to.getPrimaryKeyValue();
  };
  return hasReference(one, other) || hasReference(other, one);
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
  readonly contextMap = new Map<string, BotContextRecord>();
  /** The record with which the assistant was opened. */
  parentContext: BotContext | undefined;
  lastContextResource: string | undefined;
  /** The last record that the user has created or changed. */
  lastSaved: BotContext | undefined;
  /** The last changes of a record, and its values from before them. "Undo" restores these. */
  valuesBefore:
    | {
        readonly key: string;
        readonly values: Readonly<Record<string, unknown>>;
        readonly changes: Readonly<Record<string, unknown>>;
      }
    | undefined;
  #current: BotContextRecord | undefined;

  static getInstance(): BotContextManager {
    return Runtime.current.getOfUser(BotContextManager);
  }

  setResourceContext(resource: string, context: BotContext | undefined): void {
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

  /** Whether the last answer with records is only minutes old. */
  get isFresh(): boolean {
    return this.#current !== undefined && this.#current.createdDate + TOPIC_LIFETIME > Date.now();
  }

  /** Whether the conversation is about the record that was saved last, also after "when is it?". */
  get isAboutSaved(): boolean {
    const saved = this.lastSaved?.response.getRows()?.rows[0]?.getUniqueKey();
    return this.isCurrent && saved !== undefined && saved === this.getContextRow()?.getUniqueKey();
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
    const context = count === 1 ? { request, response } : undefined;
    if (context && request.isCreateOrEdit()) this.lastSaved = context;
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

  /** Returns the records that the conversation is about, at most one of each type. The latest comes first. */
  getContextRows(): readonly Row[] {
    const types = [...this.contextMap].sort(([, one], [, other]) => other.createdDate - one.createdDate);
    const rows = [this.getContextRow(), ...types.map(([type]) => this.getContextRow(type))];
    return [...new Set(rows)].filter((row) => row !== undefined);
  }

  /**
   * Returns the record that "it" means in "add a note to it". After "who's the contact for the tunnel freezer", that's
   * the deal, because nobody calls a person "it".
   */
  getThing(): Row | undefined {
    const current = this.getContextRow();
    if (current?._getResourceName() !== 'contacts') return current;
    return this.getContextRows().find((row) => row !== current && refersTo(row, current)) ?? current;
  }

  isContextExpired(resource?: string): boolean {
    const since = resource === undefined ? this.#current?.createdDate : this.contextMap.get(resource)?.createdDate;
    return since !== undefined && since + CONTEXT_LIFETIME < Date.now();
  }

  /** Returns a function that restores the current records, in case the next answer isn't shown. */
  remember(): () => void {
    const [current, types, lastResource] = [this.#current, [...this.contextMap], this.lastContextResource];
    return () => {
      this.#current = current;
      this.lastContextResource = lastResource;
      this.contextMap.clear();
      for (const [type, context] of types) this.contextMap.set(type, context);
    };
  }

  /** Forgets the last record of a type, so that neither "it" nor "him" refers to it. */
  forgetRecord(resource: string | undefined): void {
    if (resource !== undefined) this.setResourceContext(resource, undefined);
    this.setContext(undefined);
    // "Him" doesn't mean another employee of the same company, either.
    if (resource === 'contacts') this.lastContextResource = resource;
  }

  /** Clears the context, except for the record with which the assistant was opened. */
  resetContext(): void {
    this.resetPreviousContext();
    this.contextMap.clear();
  }

  resetPreviousContext(): void {
    this.#current = undefined;
    this.lastContextResource = undefined;
    this.lastSaved = undefined;
    this.valuesBefore = undefined;
  }
}
