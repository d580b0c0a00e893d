/*
 * Offers toggle buttons in a corner of the plot area that decide whether a drag pans, zooms or
 * selects. The device and the chart type determine the kinds, and each button created is stored on
 * the event manager, where positioning and the initial press find it again. Positioning is
 * separate from creation, because the plot area can change without the buttons being rebuilt. The
 * geometry relies on adjacent buttons being exactly one padded size apart: backgrounds and touch
 * targets then meet without a gap or overlap.
 */
import { IconButton } from '../../../plx/controls/iconButton.ts';
import type { ButtonCallback } from '../../../plx/controls/pressable.ts';
import { PathUtils } from '../../../plx/geom/pathUtils.ts';
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { BaseEvent } from '../../../plx/input/baseEvent.ts';
import { Container } from '../../../plx/scene/container.ts';
import type { Context } from '../../../plx/scene/context.ts';
import { ToolkitUtils } from '../../../plx/scene/toolkitUtils.ts';
import { Path } from '../../../plx/shapes/path.ts';
import { Rect } from '../../../plx/shapes/rect.ts';
import type { TextIcon } from '../../../plx/text/outputText.ts';
import { Agent } from '../../../plx/util/agent.ts';
import type { Chart } from '../chart.ts';
import { hasAxes, isOverview, isScatterBubble } from '../chartTypes.ts';
import { ChartEventManager } from '../interaction/chartEventManager.ts';
import { isScrollable } from '../interactionOptions.ts';

const _BUTTON_SIZE = 20;
/** Enlarges the touch target to 44 pixels. */
const _BUTTON_PADDING = 6;
const _BUTTON_CORNER_DIST = 8;
const CORNER_RADIUS = 6;

type Kind = 'select' | 'pan' | 'zoom';
/** Position of a button. Two buttons together look like one with two halves. */
type Place = 'solo' | 'start' | 'end';

/**
 * Size of the visible background, 20 + 2 * 6 = 32, and also the distance from one button to the
 * next.
 */
const PADDED_BUTTON_SIZE = _BUTTON_SIZE + 2 * _BUTTON_PADDING;

const tooltips = { select: 'tooltipSelect', pan: 'tooltipPan', zoom: 'tooltipZoom' } as const;
const dragModes = {
  pan: ChartEventManager.DRAG_MODE_PAN,
  zoom: ChartEventManager.DRAG_MODE_ZOOM,
  select: ChartEventManager.DRAG_MODE_SELECT,
} as const;

/**
 * Returns the kinds of dragging that the user can choose from. With a mouse, most charts can be panned without a
 * button.
 */
function getDragButtonKinds(chart: Chart): readonly Kind[] {
  const manager = chart.getEventManager();
  const isTouchDevice = Agent.isTouchDevice();
  const isOffered: Readonly<Record<Kind, boolean>> = {
    pan: isTouchDevice,
    zoom: !isTouchDevice && isScatterBubble(chart),
    select: isTouchDevice || isScrollable(chart),
  };
  // There are at most two kinds, since panning needs a touch device and zooming needs the
  // opposite. The order decides which button is at the start, and must match the one in
  // `positionDragButtons`.
  return (['pan', 'zoom', 'select'] as const).filter((kind) => isOffered[kind] && manager?.canDrag(kind));
}

/** Adds buttons for choosing what a drag does, unless the options determine it. */
export function renderDragButtons(chart: Chart): void {
  const { w, h } = chart.__getPlotAreaSpace();
  // One button with its padding and its distance to the corners needs 20 + 2 * (6 + 8) = 48
  // pixels. Smaller plot areas get no buttons, and their drag mode isn't set here.
  const minSize = _BUTTON_SIZE + 2 * (_BUTTON_PADDING + _BUTTON_CORNER_DIST);
  const manager = chart.getEventManager();
  if (!manager || !hasAxes(chart) || isOverview(chart) || w < minSize || h < minSize) return;
  const { dragMode = 'user', _resources: resources, translations } = chart.getOptions();
  // A mode fixed by the options is set directly, and the user gets no buttons to change it.
  if (dragMode !== 'user') {
    manager.setDragMode(dragMode === 'off' ? ChartEventManager.DRAG_MODE_OFF : dragModes[dragMode]);
    return;
  }

  const callbacks = {
    select: () => manager.onSelectButtonClick(),
    pan: () => manager.onPanButtonClick(),
    zoom: () => manager.onZoomButtonClick(),
  } satisfies Readonly<Record<Kind, ButtonCallback>>;
  const context = chart.getCtx();
  const kinds = getDragButtonKinds(chart);
  const names = kinds.map((kind) => String(resources?.[kind] ?? ''));
  const icons = ToolkitUtils.getIconStyles(context, names);
  const buttons = new Container(context);
  for (const [index, kind] of kinds.entries()) {
    const style = icons.get(names[index] ?? '');
    // A kind without an icon gets no button, and the manager's reference for it isn't set here.
    if (!style) continue;
    const place = kinds.length === 1 ? 'solo' : index === 0 ? 'start' : 'end';
    const button = createDragButton(context, { style, size: _BUTTON_SIZE }, callbacks[kind], place);
    button.setId(kind);
    button.setTooltip(translations?.[tooltips[kind]]);
    buttons.addChild(button);
    // The key is built from the kind, such as `panButton`, so the kinds have to match the names of
    // the manager's properties.
    manager[`${kind}Button`] = button;
    manager.associate(button, button);
  }
  const chosenButton = manager.consumeChosenButton();
  manager.setDragMode();
  positionDragButtons(chart);
  if (buttons.getNumChildren() === 0) return;

  chart.addChild(buttons);
  buttons.setCursor('default');
  chart.dragButtons = buttons;
  const isTouchDevice = Agent.isTouchDevice();
  if (!isTouchDevice) chart.hideDragButtons();
  // With a mouse, the chart switches between panning and zooming by itself.
  const pressed = isTouchDevice ? (chosenButton ?? 'pan') : chosenButton === 'select' ? chosenButton : 'none';
  if (pressed === 'none') return;
  // Runs the callback as a click would, so that the drag mode agrees with the button that looks
  // pressed.
  manager[`${pressed}Button`]?.setToggled(true);
  callbacks[pressed]();
}

function createDragButton(context: Context, icon: TextIcon, callback: ButtonCallback, place: Place): IconButton {
  // In right-to-left languages the first button is the right one, so start and end swap sides.
  const isRightToLeft = Agent.isRightToLeft(context);
  const isAtLeft = place === (isRightToLeft ? 'end' : 'start');
  const isAtRight = place === (isRightToLeft ? 'start' : 'end');
  const background = createBackground(context, isAtLeft, isAtRight);
  const button = new IconButton(context, 'outlined', icon, { background, callback });
  if (Agent.isTouchDevice()) {
    const touchPadding = 2 * _BUTTON_PADDING;
    // The target is extended by 12 pixels on free sides, but by 6 toward the neighbor. The left
    // button's target then runs from -12 to 26, and that of the right button, 32 pixels further,
    // begins at 32 - 6 = 26. A single button gets 12 + 20 + 12 = 44.
    const [left, right] = [isAtRight ? touchPadding / 2 : touchPadding, isAtLeft ? touchPadding / 2 : touchPadding];
    const target = new Rect(
      context,
      -left,
      -touchPadding,
      _BUTTON_SIZE + left + right,
      _BUTTON_SIZE + 2 * touchPadding,
    );
    target.setInvisibleFill();
    button.addChild(target);
  }
  button.setToggleEnabled(true);
  // Otherwise pressing the button would start a drag.
  button.addEvtListener('mousedown', (event: BaseEvent) => event.stopPropagation());
  return button;
}

function createBackground(context: Context, isAtLeft: boolean, isAtRight: boolean): Path {
  // Corners are square where the other button adjoins, so that the two backgrounds form one shape.
  const [left, right] = [isAtRight ? 0 : CORNER_RADIUS, isAtLeft ? 0 : CORNER_RADIUS];
  // The button's origin is the corner of its icon area, so the background starts 6 pixels outside
  // of it.
  const corner = -_BUTTON_PADDING;
  return new Path(
    context,
    PathUtils.roundedRectangle(corner, corner, PADDED_BUTTON_SIZE, PADDED_BUTTON_SIZE, left, right, right, left),
  );
}

/**
 * Places the buttons in the upper right corner of the plot area, or in the upper left one for right-to-left languages.
 */
export function positionDragButtons(chart: Chart): void {
  const { x, y, w } = chart.__getPlotAreaSpace();
  const buttonArea = new Rectangle(x + _BUTTON_CORNER_DIST, y + _BUTTON_CORNER_DIST, w - 2 * _BUTTON_CORNER_DIST, 0);
  const { panButton, zoomButton, selectButton } = chart.getEventManager() ?? {};
  // Missing buttons are dropped first, so that the others leave no gap.
  const buttons = [panButton, zoomButton, selectButton].filter((button) => button !== undefined);
  const isRightToLeft = Agent.isRightToLeft(chart.getCtx());
  for (const [index, button] of buttons.entries()) {
    // Counts from the far end. With x = 50 and w = 300, the area spans 58 to 342, and two buttons
    // start at 342 - 64 = 278 and 342 - 32 = 310. From right to left they start at 90 and 58.
    const steps = buttons.length - index;
    const left = isRightToLeft
      ? buttonArea.x + (steps - 1) * PADDED_BUTTON_SIZE
      : buttonArea.x + buttonArea.w - steps * PADDED_BUTTON_SIZE;
    // `left` is the edge of the background, while the button's origin lies inside the padding.
    button.setTranslate(left + _BUTTON_PADDING, buttonArea.y + _BUTTON_PADDING);
  }
}
