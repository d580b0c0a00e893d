/*
 * Draws one straight, level link for each entry of `looks`, between an icon on the left and one on
 * the right. `createLines` derives the ids of nodes and links from the entry's index, and `layout`
 * finds them by the same ids, so both must change together.
 */
import type { DiagramLayoutContext, DiagramLinkOptions, KxDiagramElement } from 'kxs/kxdiagram';

const looks: readonly DiagramLinkOptions[] = [
  { label: 'Arrow', endConnectorType: 'arrow' },
  { label: 'Concave, dashed', startConnectorType: 'arrowConcave', endConnectorType: 'arrowConcave', svgStyle: 'dash' },
  { label: 'Open, dotted', endConnectorType: 'arrowOpen', svgStyle: 'dot', width: 2 },
  { label: 'Circle', startConnectorType: 'circle', endConnectorType: 'circle', color: 'var(--accent)', width: 2 },
  { label: 'Rectangle', startConnectorType: 'rectangle', endConnectorType: 'rectangle', width: 3 },
];

const [LENGTH, STEP, ICON] = [240, 64, 16];

/** Puts the lines below each other, with their names in the middle. */
function layout(context: DiagramLayoutContext): void {
  for (const index of looks.keys()) {
    const y = index * STEP;
    context.getNodeById(`from ${index}`)?.setPosition({ x: 0, y });
    context.getNodeById(`to ${index}`)?.setPosition({ x: LENGTH, y });
    const link = context.getLinkById(index);
    const [start, end] = [link?.getStartConnectorOffset() ?? 0, link?.getEndConnectorOffset() ?? 0];
    // The line stays 2 units away from both icons, and the connector offsets shorten it further.
    // In the first row, with offsets of 0, it runs from 18 to 238 at a height of 8.
    link?.setPoints([ICON + 2 + start, y + ICON / 2, LENGTH - 2 - end, y + ICON / 2]);
    // The bounds' own `x` is subtracted because a label needn't start at 0. A label that is 56
    // wide, with an `x` of 0, is put at (240 + 16 - 56) / 2 = 100.
    const { x = 0, w = 0 } = link?.getLabelBounds() ?? {};
    link?.setLabelPosition({ x: (LENGTH + ICON - w) / 2 - x, y: y - 14 });
  }
}

/** Creates a link in each available style, for trying out hovering and selection. */
export const createLines = (): Partial<KxDiagramElement> => ({
  nodes: looks.flatMap((_, index) =>
    ['from', 'to'].map((end) => ({ id: `${end} ${index}`, icon: { width: ICON, height: ICON } })),
  ),
  links: looks.map((look, id) => ({ ...look, id, startNode: `from ${id}`, endNode: `to ${id}` })),
  layout,
});
