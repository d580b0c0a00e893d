export { FilmStrip } from '../layouts/filmstrip/filmStrip.ts';
export type { CurrentItem, FilmStripOptions } from '../layouts/filmstrip/options.ts';
export { FilmStripPagingModel } from '../layouts/filmstrip/pagingModel.ts';
