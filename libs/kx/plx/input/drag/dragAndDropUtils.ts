import type { Rectangle } from '../../geom/rectangle.ts';
import type { Displayable } from '../../scene/displayable.ts';

export const DragAndDropUtils = {
  /** The box around what is seen while it is dragged, in that space or else in that of each node's parent. */
  getDragFeedbackBounds(
    nodes: Displayable | readonly Displayable[] | undefined,
    space?: Displayable,
  ): Rectangle | undefined {
    const list = nodes && 'length' in nodes ? nodes : nodes ? [nodes] : [];
    const [first, ...others] = list.map((node) => node.getDimensions(space ?? node.getParent()));
    return first && others.reduce((all, box) => all.getUnion(box), first);
  },
} as const;
