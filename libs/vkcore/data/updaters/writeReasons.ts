import { Hook } from '../../runtime/hook.ts';

/** Texts that tell users why a write has stopped. Shown in a question, or in the list of pending changes. */
interface WriteReasons {
  /** The fields with these labels have changed on the server. */
  readonly changedFields: (labels: string) => string;
  readonly changedRecord: () => string;
  /** The user has changed items that were deleted on the server. The labels are those of their lists. */
  readonly deletedItems: (labels: string) => string;
  /** The answer to an earlier attempt was lost, and the server can't tell whether it succeeded. */
  readonly sentBefore: () => string;
  /** The company has removed the fields with these labels since, or made them read-only. */
  readonly withdrawnFields: (labels: string) => string;
}

/** The app provides the texts in the user's language. */
export const writeReasons = new Hook<WriteReasons>({
  changedFields: (labels) => `${labels} changed on the server.`,
  changedRecord: () => 'This record changed on the server.',
  deletedItems: (labels) => `Something you changed in ${labels} was deleted on the server.`,
  sentBefore: () => 'The server may already have this change. Check your CRM in a browser before you try again.',
  withdrawnFields: (labels) => `Your company no longer allows changes to ${labels}.`,
});
