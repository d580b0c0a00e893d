export { Diagram } from '../diagram/diagram.ts';
export type {
  DiagramLayout,
  DiagramLinkOptions,
  DiagramNodeOptions,
  DiagramOptions,
} from '../diagram/diagramOptions.ts';
export { DiagramLayoutContext } from '../diagram/layout/layoutContext.ts';
export type { LayoutBox, LayoutPoint } from '../diagram/layout/layoutItem.ts';
export { DiagramLayoutContextLink } from '../diagram/layout/layoutLink.ts';
export { DiagramLayoutContextNode } from '../diagram/layout/layoutNode.ts';
