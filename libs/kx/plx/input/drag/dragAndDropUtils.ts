import type { Rectangle } from '../../geom/rectangle.ts';
import type { Displayable } from '../../scene/displayable.ts';

export const DragAndDropUtils = {
  /**
   * Returns the box around the nodes that are visible during a drag, in the coordinates of `space` or, by default, of
   * each node's parent.
   */
  getDragFeedbackBounds(
    nodes: Displayable | readonly Displayable[] | undefined,
    space?: Displayable,
  ): Rectangle | undefined {
    const list = nodes && 'length' in nodes ? nodes : nodes ? [nodes] : [];
    const [first, ...others] = list.map((node) => node.getDimensions(space ?? node.getParent()));
    return first && others.reduce((all, box) => all.getUnion(box), first);
  },
} as const;
