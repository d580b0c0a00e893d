import type { DatabaseErrorCode, SqlValue } from './index.ts';
import type { StatementResult } from './statement.ts';

/** A request from the page to the worker. The page numbers its connections. */
export type DatabaseRequest =
  | {
      readonly type: 'connect';
      readonly connection: number;
      readonly path: string;
      readonly key: string | undefined;
    }
  | { readonly type: 'begin' | 'commit' | 'rollback' | 'close'; readonly connection: number }
  /** Runs the statement once for each list of values, and returns one answer for each. */
  | {
      readonly type: 'execute';
      readonly connection: number;
      readonly sql: string;
      readonly params: (readonly SqlValue[])[];
    }
  | { readonly type: 'remove'; readonly path: string };

export interface Failure {
  readonly code: DatabaseErrorCode;
  readonly message: string;
}

/**
 * The worker answers each message with a list of answers, in the order of the requests. Requests without a result are
 * answered like a statement without rows. The first message is empty, and opens the files.
 */
export type DatabaseAnswer = StatementResult | Failure;

export const emptyResult: StatementResult = [0, 0];
