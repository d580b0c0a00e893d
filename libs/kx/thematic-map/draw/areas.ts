/*
 * Draws the areas of the base map and the data areas that take their place. drawAreas fills the
 * panes and registers shapes and labels in the area layer by id. createDataArea later looks up the
 * same outline, draws it with the data's style and tells the layer to hide the original, so it
 * must run after drawAreas to have something to hide. Both create labels the same way, with boxes
 * that are found only when a label asks for them.
 */
import { SolidFill } from '../../plx/scene/solidFill.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import { Path } from '../../plx/shapes/path.ts';
import { ColorUtils } from '../../plx/style/colorUtils.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { Agent } from '../../plx/util/agent.ts';
import { toStyle } from '../areaLook.ts';
import type { AreaPaths, MapBox } from '../baseMapRecord.ts';
import type { ThematicMapDataLayer } from '../dataLayer.ts';
import { shrinkToLabelBox } from '../geoJson.ts';
import { ThematicMapAreaLabel } from '../items/areaLabel.ts';
import { ThematicMapDataArea } from '../items/dataArea.ts';
import { ThematicMapDataAreaShape } from '../items/dataAreaShape.ts';
import { paintArea } from '../items/looks.ts';
import { ThematicMapArea } from '../items/mapArea.ts';
import type { AreaOptions } from '../mapOptions.ts';
import { getAreaName, type MapPlan, withDefaults } from './plan.ts';

/**
 * The key is the table of outlines itself, so maps that share a table share the measurements, and
 * these can be collected together with it.
 */
const measuredBoxes = new WeakMap<AreaPaths, Map<string, readonly MapBox[]>>();

/**
 * Layers with very many areas are stored without boxes for labels, so the browser measures their areas instead. The
 * result is cached, since measuring is too slow to repeat for every data change.
 */
function findBoxes({ source: { areas, boxes } }: MapPlan, id: string, shape: Path): readonly MapBox[] {
  const cachedBoxes = measuredBoxes.get(areas) ?? new Map<string, readonly MapBox[]>();
  measuredBoxes.set(areas, cachedBoxes);
  // Boxes stored with the map win over measured ones. The shape is measured only if neither
  // exists.
  const knownBoxes = boxes[id] ?? cachedBoxes.get(id);
  if (knownBoxes) return knownBoxes;
  const { x, y, w, h } = shape.getDimensions();
  const labelBoxes = [shrinkToLabelBox([x, y, w, h])];
  cachedBoxes.set(id, labelBoxes);
  return labelBoxes;
}

interface LabelBackground {
  readonly shape: Path;
  readonly color?: string | undefined;
  readonly opacity?: number | undefined;
}

/** Creates the label of an area. If the style has no color, uses one that is readable on the area. */
function createLabel(
  plan: MapPlan,
  id: string,
  text: string,
  style: CSSStyle,
  background: LabelBackground,
): ThematicMapAreaLabel {
  const { color, opacity = 1, shape } = background;
  const { labelDisplay: display = 'off' } = plan.options;
  // In high contrast mode even a color from the style is replaced by a contrasting one.
  const keepsColor = style.getStyle(CSSStyle.COLOR) !== undefined && !Agent.isHighContrast();
  if (!keepsColor) {
    const visibleColor = color && ColorUtils.setAlpha(plan.view.resolveColor(color), opacity);
    // Changes the style that was passed in, so callers must hand over a copy of their own. Without
    // a background color there is nothing to contrast with, and the text can become black.
    style.setStyle(CSSStyle.COLOR, ColorUtils.getContrastingTextColor(visibleColor) ?? '#000000');
  }
  const getBoxes = () => findBoxes(plan, id, shape);
  return new ThematicMapAreaLabel(text, plan.panes.labels, { display, style, getBoxes });
}

/** Number of areas above which borders of full width would cover most of the map. */
const MANY_AREAS = 1000;

/** Draws the areas of the map itself. */
export function drawAreas(plan: MapPlan): void {
  const { view, source, panes, layer, look, options } = plan;
  const { border, background } = look;
  // A map with exactly 1000 areas still gets the value 1, one with 1001 gets 0.3.
  const hasManyAreas = Object.keys(source.areas).length > MANY_AREAS;
  const stroke = border && border !== 'transparent' ? new Stroke(border, 1, hasManyAreas ? 0.3 : 1, true) : undefined;
  const fill = background && background !== 'transparent' ? new SolidFill(background) : undefined;
  for (const [id, path] of Object.entries(source.areas)) {
    const shape = new Path(view.getCtx(), path);
    if (stroke) shape.setStroke(stroke);
    shape.setFill(fill);
    if (look.css) shape.setStyle(look.css);
    panes.areas.addChild(shape);
    layer.areas.set(id, new ThematicMapArea(id, source.getLocationName(id), shape, view));
    const name = options.labelDisplay === 'off' ? undefined : getAreaName(plan, id);
    // look.label is shared by all areas, and createLabel may write a color into it, hence the
    // clone.
    if (name) layer.labels.set(id, createLabel(plan, id, name, look.label.clone(), { shape, color: background }));
  }
}

/** Returns undefined if the map has no area with this location. */
export function createDataArea(
  plan: MapPlan,
  dataLayer: ThematicMapDataLayer,
  options: AreaOptions,
): ThematicMapDataArea | undefined {
  const { view, source, panes, layer, look, styles } = plan;
  const id = options.location ?? '';
  // The location comes from the application. The check for own keys keeps an id such as
  // "constructor" from finding an inherited value.
  const path = Object.hasOwn(source.areas, id) ? source.areas[id] : undefined;
  if (!path) return undefined;
  const area = withDefaults(options, styles.dataAreaDefaults);
  const shape = new ThematicMapDataAreaShape(view.getCtx(), path);
  paintArea(shape, area);
  panes.dataAreas.addChild(shape);
  // From here on the data area stands in for the original, whose label would otherwise show
  // beneath the new one.
  layer.setAreaRendered(id, false);
  layer.setLabelRendered(id, false);
  // Only a missing label falls back to the area's name. An empty string is kept and results in no
  // label.
  const text = area.label ?? getAreaName(plan, id);
  const style = CSSStyle.mergeStyles([look.label, toStyle(area.labelStyle)]);
  // The spread passes on the area's color and opacity, which decide the contrasting text color.
  const label = text ? createLabel(plan, id, text, style, { shape, ...area }) : undefined;
  return new ThematicMapDataArea(dataLayer, area, shape, { label, locationName: source.getLocationName(id) });
}
