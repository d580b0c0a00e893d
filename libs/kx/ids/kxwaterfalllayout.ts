export { WaterfallLayout } from '../collections/waterfall/waterfallLayout.tsx';
export type { WaterfallLayoutProps } from '../collections/waterfall/waterfallOptions.ts';
