import { changes } from './changes.ts';
import { logs } from './logs.ts';
import { records } from './records.ts';

/** Every fixed text and limit of the core, one file a topic. */
export const Constants = {
  ...changes,
  ...logs,
  ...records,
} as const;
