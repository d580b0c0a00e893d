import type { RequestHandler } from '../../connection/requestHandler.ts';
import type { Action } from '../../model/action.ts';
import type { Row } from '../../model/row.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import type { UrlDefinition } from '../../model/urlDefinition.ts';
import type { ChangeTree } from '../../util/changes.ts';
import type { ConflictSet } from './conflicts.ts';

export type IfMatchHeader = { readonly 'if-match': string };

/** Decides for one write what becomes of it when somebody else has changed the record meanwhile. */
export abstract class RemoteDataUpdater {
  /** By which the sender of a write tells the policies apart. */
  abstract readonly id: 'DefaultRemoteDataUpdater' | 'RemoteUpdateConflictResolver' | 'ServerwinDataUpdater';
  #remoteRow: Row | undefined;
  #conflicts: ConflictSet | undefined;

  constructor(
    /** The record as the user wrote it. Its latest snapshot is what the user saw before. */
    private readonly originalRow: Row,
    private readonly changeObject: ChangeTree,
  ) {}

  /** The changes to send: none when nothing is left of them. */
  abstract resolveChanges(): Promise<ChangeTree>;

  /** Sends an update again that the server rejected with 412, and returns the record as it is then. */
  abstract processUpdate(
    row: Row,
    action: Action,
    payload: unknown,
    urlDefinition: UrlDefinition,
    requestHandler: RequestHandler,
    triesLeft?: number,
  ): Promise<Row>;

  /** The condition that writes carry. */
  etagHeader(): IfMatchHeader | undefined {
    return undefined;
  }

  getIfMatchHeader(): IfMatchHeader {
    return { 'if-match': `"${(this.#remoteRow ?? this.originalRow).getBaseEtag()}"` };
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

  /** The record as the server had it when the changes were last resolved. */
  getRemoteRow(): Row | undefined {
    return this.#remoteRow;
  }

  setRemoteRow(row: Row): void {
    this.#remoteRow = row;
  }

  /** Undefined until the changes were resolved. */
  getConflicts(): ConflictSet | undefined {
    return this.#conflicts;
  }

  setConflicts(conflicts: ConflictSet): void {
    this.#conflicts = conflicts;
  }
}
