/*
 * Checks dragging in a real browser, with synthetic mouse and drag events sent to a rendered
 * diagram. The tests cover the data of dragged nodes and the drop position, the suppression of
 * panning, and the link that follows the pointer from a port. Each test gets its own diagram, and
 * its events must follow the browser's order: mousedown, dragstart, dragover or drop, dragend,
 * mouseup.
 */
import { Diagram, type DiagramLayoutContext, type DiagramOptions } from 'kxs/kxdiagram';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useDrawing } from '../testing/drawing.testing.ts';

const drawing = useDrawing(400, 400);
let diagram: Diagram;

beforeEach(() => {
  diagram = new Diagram(drawing.context);
  drawing.context.getStage().addChild(diagram);
});

afterEach(() => diagram.destroy());

/** Places nodes far from the origin, as applications may do with stored positions. */
function layout(nodes: DiagramLayoutContext): void {
  // Node a lands at x 1000 and b at x 1100, both at y 500, outside the range of the 400 by 400
  // drawing.
  for (let index = 0; index < nodes.getNodeCount(); index++) {
    nodes.getNodeByIndex(index)?.setPosition({ x: 1000 + index * 100, y: 500 });
  }
}

const icon = { shape: 'square', width: 40, height: 40, color: 'red' };
/**
 * At zoom 1 a pixel equals a layout unit, so the expected numbers need no conversion. The given
 * options come last and can override the defaults.
 */
const show = (options: DiagramOptions) =>
  diagram.render(
    {
      nodes: [
        { id: 'a', icon },
        { id: 'b', icon },
      ],
      layout,
      panning: 'auto',
      panZoomState: { zoom: 1 },
      ...options,
    },
    400,
    400,
  );

/** Returns the center of a node, in the coordinates of mouse events. */
function centerOf(id: string): { clientX: number; clientY: number } {
  const { left, top, width, height } = diagram.getNodeById(id)?.getElem().getBoundingClientRect() ?? new DOMRect();
  return { clientX: left + width / 2, clientY: top + height / 2 };
}

/**
 * The default creates a new DataTransfer for each call. A test that reads in a drop what dragstart
 * has written must pass the same object to both.
 */
function fire(type: string, position: { clientX: number; clientY: number }, dataTransfer = new DataTransfer()): void {
  // Synthetic events aren't hit-tested by the browser, so the element at the position is looked up
  // here. The host is used where there is none.
  const target = document.elementFromPoint(position.clientX, position.clientY) ?? drawing.host;
  const init = { ...position, bubbles: true, cancelable: true };
  target.dispatchEvent(
    type.startsWith('mouse') ? new MouseEvent(type, init) : new DragEvent(type, { ...init, dataTransfer }),
  );
}

it('reports the dragged nodes, and the drop position in the coordinates of the layout', () => {
  const dragStart = vi.fn();
  const drop = vi.fn((event: DragEvent) => event.preventDefault());
  const dropOnNode = vi.fn((event: DragEvent) => event.preventDefault());
  show({
    selectionMode: 'multiple',
    selection: ['a', 'b'],
    dnd: {
      drag: { nodes: { dataTypes: 'text/nodes', dragStart } },
      drop: { background: { drop }, nodes: { drop: dropOnNode } },
    },
  });
  const position = centerOf('a');
  const dataTransfer = new DataTransfer();
  // The press has to come first, as it does in a browser; the event manager checks for a drag
  // candidate on mousedown.
  fire('mousedown', position);
  fire('dragstart', position, dataTransfer);
  // The offsets are relative to the common corner at x 1000, so b gets 1100 - 1000 = 100.
  expect(dragStart.mock.lastCall?.[1]).toEqual({
    nodes: [
      expect.objectContaining({ id: 'a', nodeOffset: { x: 0, y: 0 } }),
      expect.objectContaining({ id: 'b', nodeOffset: { x: 100, y: 0 } }),
    ],
  });
  expect(JSON.parse(dataTransfer.getData('text/nodes'))).toHaveLength(2);
  // The drop position is the node's corner, 20 pixels above and to the left of the pointer.
  fire('drop', { clientX: position.clientX, clientY: position.clientY + 100 }, dataTransfer);
  // Node a is grabbed at its center (1020, 520), so the offset is -20 on both axes. Dropping 100
  // lower gives 1020 - 20 = 1000 and 620 - 20 = 600.
  expect(drop.mock.lastCall).toEqual([expect.anything(), { x: 1000, y: 600 }]);
  fire('drop', centerOf('b'), dataTransfer);
  const { nodeContext, nodeX, nodeY } = Object(Array.from<unknown>(dropOnNode.mock.lastCall ?? [])[1]);
  // The pointer is 20 pixels inside b on both axes, and the offset of -20 brings it to 0.
  expect([nodeContext.id, nodeX, nodeY]).toEqual(['b', 0, 0]);
  fire('dragend', position, dataTransfer);
  fire('mouseup', position);
});

it('does not pan while a node is dragged', () => {
  const getPanX = () => diagram.getPanZoomCanvas()?.getPanX();
  const drag = () => {
    const { clientX, clientY } = centerOf('a');
    fire('mousedown', { clientX, clientY });
    fire('mousemove', { clientX: clientX + 50, clientY });
    fire('mouseup', { clientX: clientX + 50, clientY });
  };
  show({ dnd: { drag: { nodes: { dataTypes: 'text/nodes' } } } });
  const start = getPanX();
  drag();
  expect(getPanX()).toBe(start);
  // Without drag options the same movement must pan, which proves that the first half doesn't pass
  // merely because the events have no effect.
  show({});
  drag();
  expect(getPanX()).not.toBe(start);
});

it("shows a link from a node's port to the pointer while the port is dragged", () => {
  const dragStart = vi.fn();
  const linkStyle = vi.fn(() => ({ svgClassName: 'new-link' }));
  // Every SVG path counts as a port, so pressing the center of the icon starts the drag from one.
  const ports = { selector: 'path', dataTypes: 'text/port', dragStart, linkStyle };
  show({ dnd: { drag: { ports } } });
  const position = centerOf('a');
  fire('mousedown', position);
  fire('dragstart', position);
  expect(dragStart.mock.lastCall?.[1]).toEqual({
    ports: { dataContext: expect.objectContaining({ id: 'a' }), portElement: expect.any(SVGElement) },
  });
  fire('dragover', position);
  fire('dragover', { ...position, clientY: position.clientY + 60 });
  // Two dragover events ask for the style only once.
  expect(linkStyle).toHaveBeenCalledOnce();
  // The pointer is 60 pixels below the point where the drag began, which sets the height of the
  // link.
  expect(drawing.host.querySelector('.new-link')?.getBoundingClientRect().height).toBeCloseTo(60);
  fire('dragend', position);
  fire('mouseup', position);
  expect(drawing.host.querySelector('.new-link')).toBeNull();
});
