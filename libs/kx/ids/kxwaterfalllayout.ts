export type { WaterfallLayoutProps } from '../collections/waterfall/options.ts';
export { WaterfallLayout } from '../collections/waterfall/waterfallLayout.tsx';
