import type { RequestHandler } from '../../connection/requestHandler.ts';
import type { Action } from '../../model/action.ts';
import type { Row } from '../../model/row.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import type { UrlDefinition } from '../../model/urlDefinition.ts';
import type { ChangeTree } from '../../util/changes.ts';
import { unquoteEtag } from '../../util/recordContext.ts';
import type { ConflictSet } from './conflicts.ts';

export type IfMatchHeader = { readonly 'if-match': string };

/** Returns undefined without an ETag, and for weak ones, because no record matches these. */
export function toIfMatchHeader(etag: string): IfMatchHeader | undefined {
  return etag && !etag.startsWith('W/') ? { 'if-match': `"${unquoteEtag(etag)}"` } : undefined;
}

/** Conflict policy for one write. Decides what to save if another user has changed the record in the meantime. */
export abstract class RemoteDataUpdater {
  /** Identifies the policy for the code that sends the write. */
  abstract readonly id: 'DefaultRemoteDataUpdater' | 'RemoteUpdateConflictResolver' | 'ServerwinDataUpdater';
  #remoteRow: Row | undefined;
  #conflicts: ConflictSet | undefined;

  constructor(
    /** The record with the user's changes. Its latest snapshot has the values that the user saw before. */
    private readonly originalRow: Row,
    private readonly changeObject: ChangeTree,
  ) {}

  /** Returns the changes to send. Empty if none are left. */
  abstract resolveChanges(): Promise<ChangeTree>;

  /** Sends an update again that the server has rejected with status 412, and returns the resulting record. */
  abstract processUpdate(
    row: Row,
    action: Action,
    payload: unknown,
    urlDefinition: UrlDefinition,
    requestHandler: RequestHandler,
    triesLeft?: number,
  ): Promise<Row>;

  /** Whether writes must not overwrite changes of other users. */
  isConditional(): boolean {
    return false;
  }

  /** Returns the condition to send with writes. Undefined if they are unconditional, or the ETag is unknown. */
  etagHeader(): IfMatchHeader | undefined {
    return undefined;
  }

  getIfMatchHeader(): IfMatchHeader | undefined {
    return toIfMatchHeader((this.#remoteRow ?? this.originalRow).getBaseEtag());
  }

  getShapedDef(): ShapedTypeDefinition {
    return this.originalRow.getDefinition();
  }

  getOriginalRow(): Row {
    return this.originalRow;
  }

  getChangeObject(): ChangeTree {
    return this.changeObject;
  }

  /** Returns the server's record from the last time that the changes were resolved. */
  getRemoteRow(): Row | undefined {
    return this.#remoteRow;
  }

  setRemoteRow(row: Row): void {
    this.#remoteRow = row;
  }

  /** Undefined until the changes have been resolved. */
  getConflicts(): ConflictSet | undefined {
    return this.#conflicts;
  }

  setConflicts(conflicts: ConflictSet): void {
    this.#conflicts = conflicts;
  }
}
