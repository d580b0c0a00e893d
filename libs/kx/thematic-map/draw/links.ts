/*
 * Creates the links between two places or items of a map. Each end is first resolved to a point,
 * then the link is styled, counted among those with the same ends, and added to the pane for
 * links.
 */
import type { Id } from '../../plx/component/contract.ts';
import type { Point } from '../../plx/geom/point.ts';
import { Path } from '../../plx/shapes/path.ts';
import type { ThematicMapDataLayer } from '../dataLayer.ts';
import { ThematicMapDataItem } from '../items/dataItem.ts';
import { ThematicMapDataLink } from '../items/dataLink.ts';
import { createLinkPath } from '../items/linkPath.ts';
import { paintLink } from '../items/looks.ts';
import type { MapItem } from '../items/mapItem.ts';
import type { LinkEnd, LinkOptions } from '../mapOptions.ts';
import { type MapPlan, withDefaults } from './plan.ts';

interface End {
  readonly item?: MapItem | undefined;
  readonly point: Point | undefined;
}

type FindItem = (id: Id) => MapItem | undefined;

/**
 * 0 is a valid id, so a plain check for truth would not do.
 */
const hasValue = (id: Id) => id !== undefined && id !== null && id !== '';

/** Finds an end of a link. If the end refers to an item, its own location and coordinates are ignored. */
function findEnd({ source }: MapPlan, end: LinkEnd | null | undefined, findItem: FindItem): End {
  if (!end || !hasValue(end.id)) return { point: end ? source.findPlace(end) : undefined };
  const item = findItem(end.id);
  // A marker knows its center, while other items are located through their place on the map. An id
  // that matches no item gives no point, and the link is then left out.
  const point = item instanceof ThematicMapDataItem ? item.getCenter() : item && source.findPlace(item.getPlace());
  return { item, point };
}

/** Undefined if an end has no position on the map. */
export function createLink(
  plan: MapPlan,
  dataLayer: ThematicMapDataLayer,
  options: LinkOptions,
  findItem: FindItem,
): ThematicMapDataLink | undefined {
  const start = findEnd(plan, options.startLocation, findItem);
  const end = findEnd(plan, options.endLocation, findItem);
  if (!start.point || !end.point) return undefined;
  const defaults = plan.styles.linkDefaults ?? {};
  const merged = withDefaults(options, defaults);
  const { color = '', width = 0 } = defaults;
  // An empty color or a width of 0 also falls back to the default: width 0 with a default of 2
  // becomes 2.
  const link = { ...merged, color: merged.color || color, width: merged.width || width };
  // Counts only links that are really drawn, so this must stay after the check for missing points.
  // The first link between two ends gets 1, the second 2, and the path is created from that
  // number.
  const order = dataLayer.trackLink(start.point, end.point);
  const path = new Path(plan.view.getCtx(), createLinkPath(start.point, end.point, order, plan.getSide()));
  paintLink(path, link);
  plan.panes.links.addChild(path);
  const ends = { start: start.point, end: end.point, startItem: start.item, endItem: end.item };
  return new ThematicMapDataLink(dataLayer, link, path, ends);
}
