export { MasonryLayout } from '../layouts/masonry/masonryLayout.ts';
export type { MasonryLayoutOptions } from '../layouts/masonry/masonryOptions.ts';
export type { SizeStyleClass } from '../layouts/masonry/tileSizes.ts';
