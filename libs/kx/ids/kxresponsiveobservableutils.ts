export { ResponsiveObservableUtils } from '../kernel/theme/responsiveObservables.ts';
