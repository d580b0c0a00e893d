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

const SIDE = _BUTTON_SIZE + 2 * _BUTTON_PADDING;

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
  const isByTouch = Agent.isTouchDevice();
  const isOffered: Readonly<Record<Kind, boolean>> = {
    pan: isByTouch,
    zoom: !isByTouch && isScatterBubble(chart),
    select: isByTouch || isScrollable(chart),
  };
  return (['pan', 'zoom', 'select'] as const).filter((kind) => isOffered[kind] && manager?.canDrag(kind));
}

/** Adds buttons for choosing what a drag does, unless the options determine it. */
export function renderDragButtons(chart: Chart): void {
  const { w, h } = chart.__getPlotAreaSpace();
  const smallest = _BUTTON_SIZE + 2 * (_BUTTON_PADDING + _BUTTON_CORNER_DIST);
  const manager = chart.getEventManager();
  if (!manager || !hasAxes(chart) || isOverview(chart) || w < smallest || h < smallest) return;
  const { dragMode = 'user', _resources: resources, translations } = chart.getOptions();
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
    if (!style) continue;
    const place = kinds.length === 1 ? 'solo' : index === 0 ? 'start' : 'end';
    const button = createDragButton(context, { style, size: _BUTTON_SIZE }, callbacks[kind], place);
    button.setTooltip(translations?.[tooltips[kind]]);
    buttons.addChild(button);
    manager[`${kind}Button`] = button;
    manager.associate(button, button);
  }
  const chosen = manager.consumeChosenButton();
  manager.setDragMode();
  positionDragButtons(chart);
  if (buttons.getNumChildren() === 0) return;

  chart.addChild(buttons);
  buttons.setCursor('default');
  chart.dragButtons = buttons;
  const isByTouch = Agent.isTouchDevice();
  if (!isByTouch) chart.hideDragButtons();
  // With a mouse, the chart switches between panning and zooming by itself.
  const pressed = isByTouch ? (chosen ?? 'pan') : chosen === 'select' ? chosen : 'none';
  if (pressed === 'none') return;
  manager[`${pressed}Button`]?.setToggled(true);
  callbacks[pressed]();
}

function createDragButton(context: Context, icon: TextIcon, callback: ButtonCallback, place: Place): IconButton {
  const isReversed = Agent.isRightToLeft(context);
  const isAtLeft = place === (isReversed ? 'end' : 'start');
  const isAtRight = place === (isReversed ? 'start' : 'end');
  const background = createBackground(context, isAtLeft, isAtRight);
  const button = new IconButton(context, 'outlined', icon, { background, callback });
  if (Agent.isTouchDevice()) {
    const room = 2 * _BUTTON_PADDING;
    const [left, right] = [isAtRight ? room / 2 : room, isAtLeft ? room / 2 : room];
    const target = new Rect(context, -left, -room, _BUTTON_SIZE + left + right, _BUTTON_SIZE + 2 * room);
    target.setInvisibleFill();
    button.addChild(target);
  }
  button.setToggleEnabled(true);
  // Otherwise pressing the button would start a drag.
  button.addEvtListener('mousedown', (event: BaseEvent) => event.stopPropagation());
  return button;
}

function createBackground(context: Context, isAtLeft: boolean, isAtRight: boolean): Path {
  const [left, right] = [isAtRight ? 0 : CORNER_RADIUS, isAtLeft ? 0 : CORNER_RADIUS];
  const corner = -_BUTTON_PADDING;
  return new Path(context, PathUtils.roundedRectangle(corner, corner, SIDE, SIDE, left, right, right, left));
}

/** Places the buttons in the upper corner of the plot area, on the side where reading ends. */
export function positionDragButtons(chart: Chart): void {
  const { x, y, w } = chart.__getPlotAreaSpace();
  const corner = new Rectangle(x + _BUTTON_CORNER_DIST, y + _BUTTON_CORNER_DIST, w - 2 * _BUTTON_CORNER_DIST, 0);
  const { panButton, zoomButton, selectButton } = chart.getEventManager() ?? {};
  const shown = [panButton, zoomButton, selectButton].filter((button) => button !== undefined);
  const isReversed = Agent.isRightToLeft(chart.getCtx());
  for (const [index, button] of shown.entries()) {
    const steps = shown.length - index;
    const left = isReversed ? corner.x + (steps - 1) * SIDE : corner.x + corner.w - steps * SIDE;
    button.setTranslate(left + _BUTTON_PADDING, corner.y + _BUTTON_PADDING);
  }
}
