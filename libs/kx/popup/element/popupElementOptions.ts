import { element } from '../../elements/element.ts';
import { either, number, object, oneOf, Property, record, string, type ValueOf } from '../../elements/property.ts';
import type { EffectRequest } from '../../kernel/animation/startAnimation.ts';
import type { OptionsOf } from '../../widget/bridge/defineWidget.ts';
import type { LayerLevel } from '../popupOptions.ts';
import type { PositionRequest } from '../position/types.ts';

export interface PopupAnimation {
  /** Prefix for the names "open" and "close", with which animations are reported to listeners. */
  readonly actionPrefix?: string;
  readonly open?: EffectRequest | readonly EffectRequest[];
  readonly close?: EffectRequest | readonly EffectRequest[];
}

/** Can also be a text with both values, such as "start bottom". */
const alignment = new Property({
  ...record({ horizontal: string, vertical: string }).metadata,
  type: 'object|string',
});

/** Position of popups and menus. */
export const position = record({
  my: alignment,
  at: alignment,
  offset: record({ x: number, y: number }),
  of: either(string, object()),
  collision: string,
});

const initialFocus = oneOf('none', 'firstFocusable', 'popup');

export const kxPopup = element(
  'kx-popup',
  {
    /** Position of the popup. Without `of`, it opens beside its launcher. */
    position: position.as<PositionRequest | string>().or({
      my: { horizontal: 'start', vertical: 'top' },
      at: { horizontal: 'start', vertical: 'bottom' },
      collision: 'flipfit',
    }),
    /**
     * With "focusLoss", the popup closes when the user clicks or focuses something else, or scrolls its target out of
     * view.
     */
    autoDismiss: oneOf('focusLoss', 'none').or('focusLoss'),
    modality: oneOf('modeless', 'modal').or('modeless'),
    initialFocus: initialFocus.or('firstFocusable'),
    /** Pointer to the target: "none", or the name of its style. */
    tail: string.or('none'),
    /** "default" shows a card, "none" only the content. */
    chrome: string.or('default'),
    animation: object<PopupAnimation>().or({ open: { effect: 'fadeIn' }, close: { effect: 'fadeOut' } }),
    translations: object(),
  },
  {
    methods: ['open', 'close', 'isOpen', 'refresh', 'getNodeBySubId', 'getSubIdByNode'],
    events: ['kxBeforeOpen', 'kxOpen', 'kxBeforeClose', 'kxClose', 'kxAnimateStart', 'kxAnimateEnd'],
  },
);

export type InitialFocus = ValueOf<typeof initialFocus>;

export interface PopupWidgetOptions extends OptionsOf<typeof kxPopup> {
  role?: string | null;
  /** "topLevel" if the popup must stay open when its parent popup closes. */
  layerLevel?: LayerLevel;
}
