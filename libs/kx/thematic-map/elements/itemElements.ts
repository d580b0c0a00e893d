/*
 * Declares which properties the three item tags accept and with which types, and registers this
 * metadata under each tag as soon as the module is imported. The map's templates can then use the
 * tags to describe areas, markers and links.
 */
import { element } from '../../elements/element.ts';
import { anything, list, number, oneOf, record, string } from '../../elements/property.ts';
import { register } from '../../widget/bridge/customElementBridge.ts';

const common = {
  categories: list(string),
  color: string,
  selectable: oneOf('auto', 'off'),
  shortDesc: anything(),
  svgClassName: string,
  svgStyle: anything(),
};

/**
 * Shared by areas and markers. Links have neither a label nor a location of their own.
 */
const labelled = { label: string, labelStyle: anything(), location: string, opacity: number };
/**
 * An end of a link can name an item by its id, name a location, or give coordinates.
 */
const end = record({ id: anything(), location: string, x: number, y: number });

// Templates describe the items on a map with these elements, which are never instantiated.
export const kxThematicMapArea = element('kx-thematic-map-area', { ...common, ...labelled });

export const kxThematicMapMarker = element('kx-thematic-map-marker', {
  ...common,
  ...labelled,
  borderColor: string,
  borderStyle: oneOf('none', 'solid'),
  borderWidth: number,
  height: number,
  labelPosition: oneOf('bottom', 'center', 'top'),
  rotation: number,
  shape: string,
  source: string,
  sourceHover: string,
  sourceHoverSelected: string,
  sourceSelected: string,
  value: number,
  width: number,
  x: number,
  y: number,
});

export const kxThematicMapLink = element('kx-thematic-map-link', {
  ...common,
  startLocation: end,
  endLocation: end,
  width: number,
});

// Only metadata is passed here, in line with tags that serve as descriptions.
for (const { tag, metadata } of [kxThematicMapArea, kxThematicMapMarker, kxThematicMapLink]) {
  register(tag, { metadata });
}
