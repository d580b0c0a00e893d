import { element } from '../../elements/element.ts';
import { boolean, either, object, oneOf, record, string, type ValueOf } from '../../elements/property.ts';
import type { LauncherRequest } from '../../popup/element/launcher.ts';
import { position } from '../../popup/element/popupElementOptions.ts';
import type { PositionRequest } from '../../popup/position/types.ts';
import type { OptionsOf } from '../../widget/bridge/defineWidget.ts';
import type { WidgetCallback } from '../../widget/events.ts';

export const defaultPosition = { my: 'start top', at: 'start bottom', of: 'launcher', collision: 'flipfit' };

/** Options for opening a menu. */
const openOptions = record({
  /** A "sheet" opens at the bottom of the window. */
  display: oneOf('dropDown', 'sheet'),
  initialFocus: oneOf('none', 'menu', 'firstItem'),
  /** The element that gets the focus when the menu closes. */
  launcher: either(string, object()).as<LauncherRequest>(),
  /** Position of a "dropDown". `of` can be "launcher", or the event that requested the menu. */
  position: position.as<PositionRequest>(),
});

export const kxMenu = element(
  'kx-menu',
  {
    /** Defaults for the options of `open`. */
    openOptions: openOptions.or({ position: defaultPosition, initialFocus: 'menu', display: 'dropDown' }),
    disabled: boolean,
  },
  {
    methods: ['open', 'close', 'refresh'],
    events: ['kxBeforeOpen', 'kxOpen', 'kxClose', 'kxAction'],
  },
);

export type MenuOpenOptions = ValueOf<typeof openOptions>;

export interface MenuOptions extends OptionsOf<typeof kxMenu> {
  /** Called with the chosen `item` of a plain list. */
  select?: WidgetCallback;
}
