/*
 * Creates, places and removes a pair of buttons whose presses go to the event manager's zoom
 * handlers. The options come from a helper that stacks the buttons, and each render passes them on
 * together with the tooltips. Buttons are kept between renders, so rendering again moves them
 * instead of creating new ones, until they are removed.
 */
import { TransientButton } from '../../plx/controls/transientButton.ts';
import type { Container } from '../../plx/scene/container.ts';
import { ToolkitUtils } from '../../plx/scene/toolkitUtils.ts';
import type { TimeResources } from '../timeOptions.ts';
import type { TimeComponentEventManager } from './timeComponentEventManager.ts';

/** In pixels. */
export const DEFAULT_ZOOM_CONTROL_PADDING = 6;
export const DEFAULT_ZOOM_CONTROL_DIAMETER = 31;
export const DEFAULT_ZOOM_CONTROL_SPACING = 8;
const IMAGE_SIZE = 16;

export interface ZoomButtonOptions {
  readonly imageSize: number;
  /** CSS class of the icon. */
  readonly class: string;
  readonly posX: number;
  readonly posY: number;
}

export interface ZoomControlOptions {
  readonly zoomInProps: ZoomButtonOptions;
  readonly zoomOutProps: ZoomButtonOptions;
}

interface Texts {
  readonly tooltipZoomIn?: string;
  readonly tooltipZoomOut?: string;
}

interface Press {
  readonly tooltip: string | undefined;
  readonly onPress: () => void;
}

/**
 * Resources can hold values that aren't strings; those give way to the default icon class.
 */
const toText = (value: unknown, fallback: string) => (typeof value === 'string' ? value : fallback);

/** Places the zoom-in button at this point, and the zoom-out button below it. */
export function stackZoomControls(posX: number, posY: number, resources: TimeResources = {}): ZoomControlOptions {
  const common = { imageSize: IMAGE_SIZE, posX };
  // The zoom-out button starts one diameter and one gap further down: with posY 6 it is at 6 + 31
  // + 8 = 45.
  const below = posY + DEFAULT_ZOOM_CONTROL_DIAMETER + DEFAULT_ZOOM_CONTROL_SPACING;
  return {
    zoomInProps: { ...common, class: toText(resources.zoomIn, 'kx-fwk-icon-plus'), posY },
    zoomOutProps: { ...common, class: toText(resources.zoomOut, 'kx-fwk-icon-minus'), posY: below },
  };
}

/** Places the button, and creates it if necessary. Undefined without an icon. */
function renderZoomButton(
  existingButton: TransientButton | undefined,
  canvas: Container,
  manager: TimeComponentEventManager,
  options: ZoomButtonOptions,
  { tooltip, onPress }: Press,
): TransientButton | undefined {
  // The icon, its size and the press callback count only at creation. A later render changes just
  // the tooltip, the position and the place among the children.
  const button = existingButton ?? createZoomButton(canvas, manager, options, onPress);
  if (!button) return undefined;
  button.setTooltip(tooltip);
  button.setTranslate(options.posX, options.posY);
  // Moves an existing button in front of everything that was drawn later.
  canvas.addChild(button);
  return button;
}

function createZoomButton(
  canvas: Container,
  manager: TimeComponentEventManager,
  { class: icon, imageSize }: ZoomButtonOptions,
  onPress: () => void,
): TransientButton | undefined {
  const context = canvas.getCtx();
  const style = ToolkitUtils.getIconStyle(context, icon);
  // Without a style for the icon nothing is created, and the field stays undefined, so the next
  // render tries again.
  if (!style) return undefined;
  const button = new TransientButton(context, style, imageSize, onPress);
  manager.associate(button, button);
  return button;
}

/** The zoom-in and zoom-out buttons. */
export class ZoomControls {
  #zoomIn: TransientButton | undefined;
  #zoomOut: TransientButton | undefined;

  render(
    canvas: Container,
    manager: TimeComponentEventManager,
    { zoomInProps, zoomOutProps }: ZoomControlOptions,
    { tooltipZoomIn, tooltipZoomOut }: Texts = {},
  ): void {
    this.#zoomIn = renderZoomButton(this.#zoomIn, canvas, manager, zoomInProps, {
      tooltip: tooltipZoomIn,
      onPress: () => manager.HandleZoomInClick(),
    });
    this.#zoomOut = renderZoomButton(this.#zoomOut, canvas, manager, zoomOutProps, {
      tooltip: tooltipZoomOut,
      onPress: () => manager.HandleZoomOutClick(),
    });
  }

  /**
   * Does nothing if the button hasn't been rendered or had no icon.
   */
  setEnabled(isZoomIn: boolean, isEnabled: boolean): void {
    (isZoomIn ? this.#zoomIn : this.#zoomOut)?.setEnabled(isEnabled);
  }

  remove(): void {
    for (const button of [this.#zoomIn, this.#zoomOut]) {
      button?.removeFromParent();
      button?.destroy();
    }
    // Forgetting the destroyed buttons makes the next render create new ones instead of reusing
    // these.
    this.#zoomIn = undefined;
    this.#zoomOut = undefined;
  }
}
