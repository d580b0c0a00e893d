import type { Id, Peer } from '../../plx/component/contract.ts';
import type { SimpleScrollableContainer } from '../../plx/controls/simpleScrollableContainer.ts';
import type { EventManager } from '../../plx/input/eventManager.ts';
import type { Context } from '../../plx/scene/context.ts';
import { ColorUtils } from '../../plx/style/colorUtils.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { OutputText } from '../../plx/text/outputText.ts';
import type { NBoxModel } from '../model/nboxModel.ts';
import type { NBoxLayoutValues, NBoxOptions, NBoxStyles } from '../nboxOptions.ts';

/** Interface of the n-box for its parts. */
export interface NBoxView {
  readonly model: NBoxModel;
  getCtx(): Context;
  getOptions(): NBoxOptions;
  getLayout(): NBoxLayoutValues;
  getStyles(): NBoxStyles;
  resolveColor(color: string): string;
  /** Returns the URL of the background image that a CSS class defines for avatars, if any. */
  getAvatarPattern(className: string): string | undefined;
  isSelectionSupported(): boolean;
  getEventManager(): EventManager;
  /**
   * Changes options on behalf of the user, which renders the n-box again. `focus` is the id of the part to focus
   * afterwards.
   */
  changeOptions(changes: Readonly<Record<string, unknown>>, focus?: Id): void;
  getNeighbour(from: Peer, keyCode: number): Peer | undefined;
  /**
   * Creates the scroll pane for the nodes in a cell or drawer. It keeps the scroll position from before the last
   * rendering.
   */
  createScroller(partId: string, width: number, height: number): SimpleScrollableContainer;
}

export type TextAlign = 'left' | 'center' | 'right';

export function createText(
  context: Context,
  text: string,
  style: CSSStyle | undefined,
  align: TextAlign = 'left',
): OutputText {
  const node = new OutputText(context, text);
  node.setCSSStyle(style);
  node.setHorizAlignment(align);
  node.alignMiddle();
  node.setMouseEnabled(false);
  return node;
}

/** Returns black or white, whichever is readable on the color. */
export const getContrastTo = (view: NBoxView, color: string): string =>
  ColorUtils.getContrastingTextColor(view.resolveColor(color)) ?? '#000000';

export const toStyle = (
  style: CSSStyle | string | Readonly<Record<string, string | number | null | undefined>> | undefined,
) => (style === undefined || style instanceof CSSStyle ? style : new CSSStyle(style));
