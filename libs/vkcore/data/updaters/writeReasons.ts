import { Hook } from '../../runtime/hook.ts';

/** What users read where their write has stopped: in a question at once, or among the waiting changes. */
export interface WriteReasons {
  /** Somebody else has changed the fields with these labels. */
  readonly changedFields: (labels: string) => string;
  readonly changedRecord: () => string;
  /** The answer to an earlier attempt was lost, and the server can't tell what became of it. */
  readonly sentBefore: () => string;
}

/** The app has them in the user's language. */
export const writeReasons = new Hook<WriteReasons>({
  changedFields: (labels) => `Somebody else has changed ${labels} since`,
  changedRecord: () => 'Somebody else has changed this record since',
  sentBefore: () => 'Your server may have this already. Look for it there before you try again',
});
