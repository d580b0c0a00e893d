/*
 * Provides the runtime with the actions behind two hooks, so that code calling a hook needs no
 * import of the action itself.
 */
import { markFavorite } from '../data/replay/hooks.ts';
import { fetchHomePageCard as homePageCard } from '../definition/hooks.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { fetchHomePageCard } from './lists/fetchHomePageCard.ts';
import { setFavoriteRemote } from './writes/favoriteMarks.ts';

export function registerActions(runtime: Runtime): void {
  runtime.provide(homePageCard, fetchHomePageCard);
  runtime.provide(markFavorite, setFavoriteRemote);
}
