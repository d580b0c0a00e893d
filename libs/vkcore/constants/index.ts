import { caches } from './caches.ts';
import { changes } from './changes.ts';
import { connection } from './connection.ts';
import { database } from './database.ts';
import { definition } from './definition.ts';
import { fetching } from './fetching.ts';
import { lists } from './lists.ts';
import { locales } from './locales.ts';
import { logs } from './logs.ts';
import { priming } from './priming.ts';
import { queue } from './queue.ts';
import { records } from './records.ts';
import { scripts } from './scripts.ts';
import { search } from './search.ts';
import { state } from './state.ts';
import { sync } from './sync.ts';
import { writing } from './writing.ts';

/** All fixed texts and limits of the core. Each topic has its own file. */
export const Constants = {
  ...caches,
  ...changes,
  ...connection,
  ...database,
  ...definition,
  ...fetching,
  ...lists,
  ...locales,
  ...logs,
  ...priming,
  ...queue,
  ...records,
  ...scripts,
  ...search,
  ...state,
  ...sync,
  ...writing,
} as const;
