import { IconButton } from '../../plx/controls/iconButton.ts';
import { Point } from '../../plx/geom/point.ts';
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import type { BaseEvent } from '../../plx/input/baseEvent.ts';
import type { Context } from '../../plx/scene/context.ts';
import { ToolkitUtils } from '../../plx/scene/toolkitUtils.ts';
import { Path } from '../../plx/shapes/path.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import { Agent } from '../../plx/util/agent.ts';

const SIZE = 20;
/** Size of the touch area, in pixels. It extends outside the node, so that the node itself can still be touched. */
const TOUCH_SIZE = 44;
const CORNER = 'M1 0 19 0 A 1 1 0 0 1 19 1 L 1 19 A 1 1 0 0 1 0 19 L 0 1 A 1 1 0 0 1 1 0z';
const RIGHT_CORNER = 'M1 0 19 0 A 1 1 0 0 1 20 1 L 20 19 A 1 1 0 0 1 19 19 L 1 1 A 1 1 0 0 1 1 0z';

export interface ButtonIcon {
  readonly icon: string;
  readonly width: number;
  readonly height: number;
}

/** Ignores the start of a touch, which may only move the diagram. A tap also causes a click. */
class ContainerButton extends IconButton {
  override OnClick(event: BaseEvent): void {
    if (event.type !== 'touchstart') super.OnClick(event);
  }
}

/**
 * Creates the button that opens or closes a container, in its upper left corner, or the upper right one in
 * right-to-left layouts.
 */
export function createContainerButton(
  context: Context,
  { icon: iconName, width: size }: ButtonIcon,
  bounds: Rectangle | undefined,
  onPress: () => void,
): IconButton | undefined {
  const style = ToolkitUtils.getIconStyle(context, iconName);
  if (!style) return undefined;
  const isRightToLeft = Agent.isRightToLeft(context);
  const inset = size / 2 + 1;
  const center = new Point(isRightToLeft ? SIZE - inset : inset, inset);
  const button = new ContainerButton(
    context,
    'outlined',
    { style, size, pos: center },
    { background: new Path(context, isRightToLeft ? RIGHT_CORNER : CORNER), callback: onPress },
  );
  if (Agent.isTouchDevice()) {
    const touchArea = new Rect(
      context,
      isRightToLeft ? 0 : SIZE - TOUCH_SIZE,
      SIZE - TOUCH_SIZE,
      TOUCH_SIZE,
      TOUCH_SIZE,
    );
    touchArea.setInvisibleFill();
    button.addChildAt(touchArea, 0);
  }
  if (bounds) button.setTranslate(isRightToLeft ? bounds.x + bounds.w - SIZE - 0.5 : bounds.x + 0.5, bounds.y + 0.5);
  return button;
}
