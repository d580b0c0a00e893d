export * as DrawerConstants from '../controls/drawers/constants.ts';
export * as DrawerUtils from '../controls/drawers/modes.ts';
