export { type FrameworkQueryKey, ResponsiveUtils, type ScreenRange } from '../kernel/theme/responsiveUtils.ts';
