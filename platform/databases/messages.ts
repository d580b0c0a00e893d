import type { DatabaseErrorCode, SqlValue } from './index.ts';
import type { StatementResult } from './statement.ts';

/** One thing that the page asks the worker for. The page numbers its connections. */
export type DatabaseRequest =
  | {
      readonly type: 'connect';
      readonly connection: number;
      readonly path: string;
      readonly key: string | undefined;
    }
  | { readonly type: 'begin' | 'commit' | 'rollback' | 'close'; readonly connection: number }
  /** Runs the statement once for each list of values, and returns an answer for each. */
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
 * The worker answers each message with one, which holds its answers in order; what has no result is answered like a
 * statement without rows. The first message is empty, and asks for the files.
 */
export type DatabaseAnswer = StatementResult | Failure;

export const done: StatementResult = [0, 0];
