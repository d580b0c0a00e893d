export type { CurrentItem } from '../layouts/filmstrip/currentItem.ts';
export { FilmStrip } from '../layouts/filmstrip/filmStrip.ts';
export type { FilmStripOptions } from '../layouts/filmstrip/filmStripOptions.ts';
export { FilmStripPagingModel } from '../layouts/filmstrip/pagingModel.ts';
