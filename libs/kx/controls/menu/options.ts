import type { LauncherRequest } from '../../popup/element/launcher.ts';
import type { PositionRequest } from '../../popup/position/types.ts';
import type { WidgetCallback } from '../../widget/events.ts';
import type { BaseOptions } from '../../widget/optionOwner.ts';

/** What a menu is opened with. */
export interface MenuOpenOptions {
  /** Gets the focus back. */
  readonly launcher?: LauncherRequest;
  /** Where a "dropDown" goes. Its `of` may be "launcher", or the event that asked for the menu. */
  readonly position?: PositionRequest | null;
  readonly initialFocus?: 'none' | 'menu' | 'firstItem';
  /** A "sheet" comes up from the lower edge of the window. */
  readonly display?: 'dropDown' | 'sheet';
}

export interface MenuOptions extends BaseOptions {
  /** Stand for what `open` is not told. */
  openOptions?: MenuOpenOptions;
  beforeOpen?: WidgetCallback;
  open?: WidgetCallback;
  close?: WidgetCallback;
  /** Hears of the chosen `item` of a plain list. */
  select?: WidgetCallback;
}

export const menuDefaults: MenuOptions = {
  openOptions: {
    position: { my: 'start top', at: 'start bottom', of: 'launcher', collision: 'flipfit' },
    initialFocus: 'menu',
    display: 'dropDown',
  },
};
