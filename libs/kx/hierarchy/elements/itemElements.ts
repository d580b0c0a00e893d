/*
 * Declares the two elements that describe nodes inside a `nodeTemplate`, and registers their
 * metadata by tag. Both declarations start from one table of common properties and add those that
 * only their view has.
 */
import { element } from '../../elements/element.ts';
import { anything, list, number, oneOf, record, string } from '../../elements/property.ts';
import { register } from '../../widget/bridge/customElementBridge.ts';

const onOff = oneOf('on', 'off');

/**
 * None of these properties has a default, so one that a template leaves out isn't filled in here.
 */
const node = {
  value: number,
  color: string,
  pattern: string,
  label: string,
  labelStyle: anything(),
  categories: list(string),
  drilling: oneOf('on', 'off', 'inherit'),
  selectable: oneOf('off', 'auto'),
  shortDesc: anything(),
  svgClassName: string,
  svgStyle: anything(),
};

// Templates use these elements to describe the nodes. No instances are ever created.

export const kxTreemapNode = element('kx-treemap-node', {
  ...node,
  groupLabelDisplay: oneOf('node', 'off', 'header'),
  labelDisplay: oneOf('node', 'off'),
  labelHalign: oneOf('start', 'center', 'end'),
  labelValign: oneOf('top', 'center', 'bottom'),
  header: record({
    isolate: oneOf('on', 'off', 'auto'),
    labelHalign: oneOf('start', 'center', 'end'),
    labelStyle: anything(),
    useNodeColor: onOff,
  }),
});

export const kxSunburstNode = element('kx-sunburst-node', {
  ...node,
  borderColor: string,
  borderWidth: number,
  labelDisplay: oneOf('auto', 'horizontal', 'rotated', 'off'),
  labelHalign: oneOf('inner', 'center', 'outer'),
  radius: number,
  showDisclosure: onOff,
});

// Passes metadata without a widget class. It runs on import, which is why both views import this
// module for its side effect alone.
for (const { tag, metadata } of [kxTreemapNode, kxSunburstNode]) register(tag, { metadata });
