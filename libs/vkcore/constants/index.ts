import { changes } from './changes.ts';

/** Every fixed text and limit of the core, one file a topic. */
export const Constants = {
  ...changes,
} as const;
