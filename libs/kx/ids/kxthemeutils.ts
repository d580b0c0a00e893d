export { type ThemeRecord, ThemeUtils } from '../kernel/theme/themeUtils.ts';
