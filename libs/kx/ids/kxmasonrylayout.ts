export { MasonryLayout } from '../layouts/masonry/masonryLayout.ts';
export type { MasonryLayoutOptions } from '../layouts/masonry/options.ts';
export type { SizeStyleClass } from '../layouts/masonry/tileSizes.ts';
