import { Hook } from '../../runtime/hook.ts';

/** Texts that tell users why a write has stopped. Shown in a question, or in the list of pending changes. */
interface WriteReasons {
  /** Another user has changed the fields with these labels. */
  readonly changedFields: (labels: string) => string;
  readonly changedRecord: () => string;
  /** Another user has added or changed records that refer to a deleted one. */
  readonly linkedRecords: (names: string) => string;
  /** A new record refers to these ones, which another user has closed. */
  readonly closedRecords: (names: string) => string;
  /** Returns how the other reasons name a record. */
  readonly nameRecord: (type: string, name: string) => string;
  /** The user has changed items that another user has deleted. The labels are those of their lists. */
  readonly deletedItems: (labels: string) => string;
  /** The answer to an earlier attempt was lost, and the server can't tell whether it succeeded. */
  readonly sentBefore: () => string;
  /** The company has removed the fields with these labels since, or made them read-only. */
  readonly withdrawnFields: (labels: string) => string;
}

/** The app provides the texts in the user's language. */
export const writeReasons = new Hook<WriteReasons>({
  changedFields: (labels) => `Another user has changed ${labels}.`,
  changedRecord: () => 'Another user has changed this record.',
  linkedRecords: (names) => `Another user has added or changed something related: ${names}.`,
  closedRecords: (names) => `Another user has closed ${names}.`,
  nameRecord: (type, name) => `the ${type.toLowerCase()} “${name}”`,
  deletedItems: (labels) => `Another user has deleted something you changed in ${labels}.`,
  sentBefore: () => 'The server may already have this change. Check your CRM in a browser before you try again.',
  withdrawnFields: (labels) => `Your company no longer allows changes to ${labels}.`,
});
