import type { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import type { Id, Peer } from '../../plx/component/contract.ts';
import type { Matrix } from '../../plx/geom/matrix.ts';
import type { PathCommands } from '../../plx/geom/pathCommands.ts';
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import type { Container } from '../../plx/scene/container.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import type { Fill } from '../../plx/scene/fill.ts';
import type { Stroke } from '../../plx/scene/stroke.ts';
import type { DiagramLink } from '../items/diagramLink.ts';
import type { DiagramNode } from '../items/diagramNode.ts';
import type { DiagramPicture } from '../items/picture.ts';
import type { LayoutPoint } from '../layout/layoutItem.ts';
import type { DiagramOverview } from '../overview/diagramOverview.ts';
import { fadeOut } from './motion.ts';
import { OverviewSnapshot } from './overviewAnimation.ts';

/** Counted from the content of the diagram, whatever the item stands in. */
export function getPlace(item: Displayable, content: Displayable | undefined): LayoutPoint {
  let [x, y] = [0, 0];
  for (let at: Displayable | undefined = item; at && at !== content; at = at.getParent()) {
    x += at.getTranslateX();
    y += at.getTranslateY();
  }
  return { x, y };
}

/** What is left of an item when the diagram changes: how it was drawn and, until it has gone, the drawing itself. */
abstract class ItemSnapshot<Item extends DiagramNode | DiagramLink> implements Peer {
  readonly place: LayoutPoint;
  readonly labelMatrix: Matrix | undefined;

  constructor(
    readonly item: Item,
    content: Displayable,
  ) {
    this.place = getPlace(item, content);
    this.labelMatrix = item.getLabelMatrix();
  }

  getId(): Id {
    return this.item.getId();
  }

  /** The container lies over the new picture, as the old content did. */
  animateDelete(handler: DataAnimationHandler, container: Container): void {
    container.addChild(this.item);
    this.item.setTranslate(this.place.x, this.place.y);
    fadeOut(this.item, handler);
  }
}

export class NodeSnapshot extends ItemSnapshot<DiagramNode> {
  readonly isDisclosed: boolean;
  readonly bounds: Rectangle | undefined;
  /** In the container around it. */
  readonly matrix: Matrix;
  readonly iconPlace: Rectangle | undefined;
  readonly iconFill: Fill | undefined;
  readonly boxSize: Rectangle | undefined;
  readonly children: readonly NodeSnapshot[];

  constructor(node: DiagramNode, content: Displayable) {
    super(node, content);
    this.isDisclosed = node.isDisclosed();
    this.bounds = node.getContentBounds();
    this.matrix = node.getMatrix();
    this.iconPlace = node.getIcon()?.getCenterDimensions();
    this.iconFill = node.getIcon()?.getFill();
    this.boxSize = node.getContainerBox()?.getDimensions();
    this.children = node.children.map((child) => new NodeSnapshot(child, content));
  }
}

export class LinkSnapshot extends ItemSnapshot<DiagramLink> {
  readonly points: PathCommands | undefined;
  /** Of the line that the application has drawn. */
  readonly drawnPath: string | undefined;
  readonly stroke: Stroke | undefined;
  readonly carriedIds: readonly Id[];

  constructor(link: DiagramLink, content: Displayable) {
    super(link, content);
    this.points = link.getPoints();
    this.drawnPath = link.getDrawnPath()?.getAttribute('d') ?? undefined;
    this.stroke = link.getStroke();
    this.carriedIds = [...link.getCarriedIds()];
  }
}

/** The diagram as it was before a change. */
export class DiagramAnimationState {
  readonly nodes: readonly NodeSnapshot[];
  readonly links: readonly LinkSnapshot[];
  /** How the content was panned and zoomed the last time that this picture was on show. */
  matrix: Matrix;

  readonly overview: OverviewSnapshot | undefined;

  constructor({ roots, links }: DiagramPicture, content: Displayable, overview?: DiagramOverview) {
    this.overview = overview && new OverviewSnapshot(overview);
    this.nodes = roots.map((node) => new NodeSnapshot(node, content));
    this.links = [...links.values()].map((link) => new LinkSnapshot(link, content));
    this.matrix = content.getMatrix();
  }
}
