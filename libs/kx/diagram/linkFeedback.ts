/*
 * Draws a temporary link from the place where a drag began to the pointer. The first show()
 * creates the link, adds it to the content pane and keeps the pointer position as its start; later
 * calls move the other end. hide() destroys the link, so the next show() begins with new styles
 * and a new start.
 */
import { Point } from '../plx/geom/point.ts';
import { JsonUtils } from '../plx/util/jsonUtils.ts';
import type { DiagramLinkOptions, DiagramOptions, LinkStyler } from './diagramOptions.ts';
import { DiagramLink } from './items/diagramLink.ts';
import type { DiagramNode } from './items/diagramNode.ts';
import type { DiagramView } from './items/view.ts';

interface Pointer {
  readonly pageX: number;
  readonly pageY: number;
}

const isStyler = (value: unknown): value is LinkStyler => typeof value === 'function';

function getStyles(
  { styleDefaults, dnd }: DiagramOptions,
  node: DiagramNode,
  portElement: Element | undefined,
): DiagramLinkOptions {
  const defaults = styleDefaults?.linkDefaults ?? {};
  const ports = dnd?.drag?.ports;
  const styler = ports && 'linkStyle' in ports ? ports.linkStyle : undefined;
  // Only a function can supply own styles. For any other value of linkStyle, or if the function
  // returns nothing, the defaults apply unchanged.
  const ownStyles = isStyler(styler) ? styler({ dataContext: node.getDataContext(), portElement }) : undefined;
  if (!ownStyles) return defaults;
  const { svgStyle, svgClassName } = ownStyles;
  return JsonUtils.merge({ svgStyle, svgClassName: svgClassName ?? defaults.className }, defaults);
}

/** Shows a link that follows the pointer while the user draws it from a node's port. */
export class LinkFeedback {
  readonly #view: DiagramView;
  #link: DiagramLink | undefined;
  #start: Point | undefined;

  constructor(view: DiagramView) {
    this.#view = view;
  }

  show({ pageX, pageY }: Pointer, node: DiagramNode, port: Element | undefined): void {
    const pane = this.#view.getPanZoomCanvas()?.getContentPane();
    if (!pane) return;
    // The link is a child of the pane, so its points need the pane's coordinates: page to stage,
    // then stage to pane.
    const pointer = pane.stageToLocal(this.#view.getCtx().pageToStageCoords(pageX, pageY));
    if (!this.#link) {
      const id = node.getId();
      const styles = getStyles(this.#view.getOptions(), node, port);
      // No target is known yet, so the node where the drag began stands in for both ends. The
      // visible route comes from setPoints() below.
      this.#link = new DiagramLink(this.#view, { ...styles, id: 'linkFeedback', startNode: id, endNode: id });
      pane.addChild(this.#link);
      this.#start = pointer;
    }
    const { x, y } = this.#start ?? new Point(pointer.x, pointer.y);
    this.#link.setPoints([x, y, pointer.x, pointer.y]);
    // Otherwise the link would cover the drop target.
    this.#link.setMouseEnabled(false);
    for (const part of this.#link.getElem().children) part.setAttribute('pointer-events', 'none');
  }

  hide(): void {
    this.#link?.removeFromParent();
    this.#link?.destroy();
    this.#link = undefined;
  }
}
