/*
 * Declares which properties a template may set on the elements for nodes and links, and registers
 * both tags with metadata alone. Both elements spread the same `common` properties and add their
 * own.
 */
import { element } from '../../elements/element.ts';
import { anything, list, number, oneOf, record, string } from '../../elements/property.ts';
import { register } from '../../widget/bridge/customElementBridge.ts';

const common = {
  label: string,
  labelStyle: anything(),
  shortDesc: anything(),
  categories: list(string),
  selectable: oneOf('auto', 'off'),
};

/**
 * Used twice in a node, for its icon and for the one under `overview`, so a property added here is
 * accepted in both places.
 */
export const icon = record({
  shape: string,
  source: string,
  sourceHover: string,
  sourceHoverSelected: string,
  sourceSelected: string,
  width: number,
  height: number,
  color: string,
  pattern: string,
  opacity: number,
  borderColor: string,
  borderRadius: string,
  borderWidth: number,
  svgClassName: string,
  svgStyle: anything(),
});

// Templates describe nodes and links with these elements, which are never instantiated.
export const kxDiagramNode = element('kx-diagram-node', {
  ...common,
  icon,
  overview: record({ icon }),
  showDisclosure: oneOf('on', 'off'),
});

export const kxDiagramLink = element('kx-diagram-link', {
  ...common,
  startNode: anything(),
  endNode: anything(),
  color: string,
  width: number,
  startConnectorType: string,
  endConnectorType: string,
  svgClassName: string,
  svgStyle: anything(),
});

// No widget class is passed, because the elements only describe items.
for (const { tag, metadata } of [kxDiagramNode, kxDiagramLink]) register(tag, { metadata });
