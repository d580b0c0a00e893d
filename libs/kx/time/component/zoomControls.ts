import { TransientButton } from '../../plx/controls/transientButton.ts';
import type { Container } from '../../plx/scene/container.ts';
import { ToolkitUtils } from '../../plx/scene/toolkitUtils.ts';
import type { TimeComponentEventManager } from './timeComponentEventManager.ts';

export interface ZoomButtonOptions {
  readonly imageSize: number;
  /** Of the icon. */
  readonly class: string;
  readonly posX: number;
  readonly posY: number;
}

export interface ZoomControlOptions {
  readonly zoomInProps: ZoomButtonOptions;
  readonly zoomOutProps: ZoomButtonOptions;
}

interface Press {
  readonly tooltip: string | undefined;
  readonly onPress: () => void;
}

/** Puts the button into its place, and makes it first where there is none. Undefined without an icon. */
export function renderZoomButton(
  known: TransientButton | undefined,
  canvas: Container,
  manager: TimeComponentEventManager,
  options: ZoomButtonOptions,
  { tooltip, onPress }: Press,
): TransientButton | undefined {
  const button = known ?? createZoomButton(canvas, manager, options, onPress);
  if (!button) return undefined;
  button.setTooltip(tooltip);
  button.setTranslate(options.posX, options.posY);
  // Over whatever has been drawn since.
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
  if (!style) return undefined;
  const button = new TransientButton(context, style, imageSize, onPress);
  manager.associate(button, button);
  return button;
}
