export * as OffcanvasUtils from '../popup/drawers/offcanvasUtils.ts';
export type { DrawerOptions } from '../popup/drawers/options.ts';
