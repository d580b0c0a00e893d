/*
 * Declares the dialog's element with its options, methods, events and slots, from which the widget
 * takes its defaults and option types. The defaults for closing, dragging and resizing are
 * functions that ask the theme first and then use a fixed value. The theme's animations aren't
 * options: the dialog reads them directly from the same theme object.
 */
import { element } from '../../elements/element.ts';
import { either, number, object, oneOf, Property, record, string } from '../../elements/property.ts';
import type { EffectRequest } from '../../kernel/animation/startAnimation.ts';
import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';
import type { PositionRequest } from '../../popup/position/types.ts';
import type { OptionsOf } from '../../widget/bridge/defineWidget.ts';

interface DialogEffects {
  readonly open?: EffectRequest | readonly EffectRequest[];
  readonly close?: EffectRequest | readonly EffectRequest[];
}

/** The theme's defaults for all dialogs. */
export interface DialogTheme {
  readonly cancelBehavior?: 'escape' | 'icon' | 'none';
  readonly dragAffordance?: 'none' | 'title-bar';
  readonly resizeBehavior?: 'none' | 'resizable';
  /**
   * The dialog looks for the group that fits its display, `normal` or `sheet`. The effects at the
   * top level apply only if that group is missing.
   */
  readonly animation?: DialogEffects & { readonly normal?: DialogEffects; readonly sheet?: DialogEffects };
}

/**
 * Returns an empty object if the theme defines nothing, so that callers can read a property and
 * add their own fallback.
 */
export const getDialogTheme = (): DialogTheme => ThemeUtils.parseJSONFromFontFamily('kx-dialog-option-defaults') ?? {};

const alignments = record({
  horizontal: oneOf('center', 'end', 'left', 'right', 'start'),
  vertical: oneOf('bottom', 'center', 'top'),
});
/** Two alignments as an object, or as a text such as "center top". */
const point = new Property({ ...alignments.metadata, type: 'object|string' });

const center = { horizontal: 'center', vertical: 'center' } as const;

/**
 * Also decides about sheets: on phones, a dialog becomes a sheet only if its position equals this
 * one. A change here therefore changes which dialogs count as having their own position.
 */
export const defaultPosition = { my: center, at: center, offset: { x: 0, y: 0 }, of: 'window', collision: 'fit' };

export const kxDialog = element(
  'kx-dialog',
  {
    /** How the user can close the dialog: with the close button and Escape, only with Escape, or not at all. */
    cancelBehavior: oneOf('escape', 'icon', 'none').orFrom(() => getDialogTheme().cancelBehavior ?? 'icon'),
    dialogTitle: string,
    dragAffordance: oneOf('none', 'title-bar').orFrom(() => getDialogTheme().dragAffordance ?? 'none'),
    initialVisibility: oneOf('hide', 'show').or('hide'),
    modality: oneOf('modal', 'modeless').or('modal'),
    position: record({
      my: point,
      at: point,
      offset: record({ x: number, y: number }),
      of: either(string, object()),
      collision: oneOf('fit', 'flip', 'flipfit', 'none'),
    })
      .as<PositionRequest | string>()
      .or(defaultPosition),
    resizeBehavior: oneOf('none', 'resizable').orFrom(() => getDialogTheme().resizeBehavior ?? 'none'),
    translations: record({ labelCloseIcon: string }),
  },
  {
    methods: ['open', 'close', 'isOpen', 'refresh', 'getNodeBySubId', 'getSubIdByNode'],
    events: [
      'kxBeforeOpen',
      'kxOpen',
      'kxBeforeClose',
      'kxClose',
      'kxFocus',
      'kxAnimateStart',
      'kxAnimateEnd',
      'kxResizeStart',
      'kxResize',
      'kxResizeStop',
    ],
    slots: ['', 'header', 'body', 'footer'],
    extension: { _CONTROLS_SUBTREE_HIDDEN: true },
  },
);

/**
 * Adds the options that the element declaration doesn't contain.
 */
export interface DialogOptions extends OptionsOf<typeof kxDialog> {
  role?: string | null;
  /** Plain widgets use it instead of `dialogTitle`. */
  title?: string | null;
}
