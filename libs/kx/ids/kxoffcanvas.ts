export type { DrawerOptions } from '../popup/drawers/drawerOptions.ts';
export * as OffcanvasUtils from '../popup/drawers/offcanvasUtils.ts';
