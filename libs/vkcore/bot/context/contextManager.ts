import type { Row } from '../../model/row.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import { type BotContext, Mentions, rowsOf } from './mentions.ts';

/** How long "it" refers to a record, in milliseconds. */
export const LIFETIME = 12 * 60 * 60 * 1000;

interface BotContextRecord {
  /** Undefined when the last answer for the type was a list. */
  readonly context: BotContext | undefined;
  readonly createdDate: number;
}

const mentions = () => Mentions.getInstance();

/** Finds the last record of each object type in the conversation, so that "call her" refers to somebody. */
export class BotContextManager {
  /** The record with which the assistant was opened. */
  parentContext: BotContext | undefined;

  static getInstance(): BotContextManager {
    return Runtime.current.getOfUser(BotContextManager);
  }

  /** The type of the latest answer is the last one. */
  get contextMap(): ReadonlyMap<string, BotContextRecord> {
    const records = new Map<string, BotContextRecord>();
    for (const { contexts, types, createdDate } of mentions().answers) {
      for (const type of types) {
        const context = contexts.find((each) => each.response.resource === type && rowsOf(each).length === 1);
        records.delete(type);
        records.set(type, { context, createdDate });
      }
    }
    return records;
  }

  /** Undefined after several lists. */
  get lastContextResource(): string | undefined {
    return mentions().answers.findLast(({ how, types }) => how !== 'listed' && (how !== 'several' || !types[0]))
      ?.types[0];
  }

  #findRecord(resource = this.lastContextResource): BotContextRecord | undefined {
    return resource === undefined ? undefined : this.contextMap.get(resource);
  }

  /** When the last single record was shown. */
  get currentSince(): number | undefined {
    return this.#findRecord()?.createdDate;
  }

  /** Returns the context of an object type, or of the last single record. It can have expired. */
  getContext(resource?: string): BotContext | undefined {
    return this.#findRecord(resource)?.context;
  }

  setResourceContext(resource: string, context: BotContext | undefined, how: 'shown' | 'saved' = 'shown'): void {
    mentions().add(context ? how : 'several', [resource], context && [context]);
  }

  setContext(context: BotContext | undefined): void {
    mentions().add(context ? 'shown' : 'several', [context?.request.resource ?? []].flat(), context && [context]);
  }

  /** An answer with one record becomes the context. Several clear it, and an empty answer doesn't change it. */
  setContextByResponse(response: BotQueryResult, request: BotQueryRequest, how: 'shown' | 'saved' = 'shown'): void {
    const count = response.getRows()?.rows.length ?? 0;
    if (count === 0) return;
    const context = count === 1 ? { request, response } : undefined;
    if (response.resource === undefined) this.setContext(context);
    else this.setResourceContext(response.resource, context, how);
  }

  setParentContextByResponse(response: BotQueryResult, request: BotQueryRequest): void {
    this.setContextByResponse(response, request);
    this.parentContext = response.resource === undefined ? undefined : this.getContext(response.resource);
  }

  /** Returns the record in context, unless it has expired. */
  getContextRow(resource?: string): Row | undefined {
    const context = this.isContextExpired(resource) ? undefined : this.getContext(resource);
    return context && rowsOf(context)[0];
  }

  isContextExpired(resource?: string): boolean {
    const record = this.#findRecord(resource);
    return record !== undefined && record.createdDate + LIFETIME < Date.now();
  }

  /** Keeps the record with which the assistant was opened. */
  resetContext(): void {
    mentions().clear();
  }

  /** Only keeps the last record of each type. */
  resetPreviousContext(): void {
    mentions().add('several');
  }
}
