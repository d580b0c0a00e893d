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

/** Returns the position of an item relative to the diagram's content, even if the item is inside a container. */
export function getPosition(item: Displayable, content: Displayable | undefined): LayoutPoint {
  let [x, y] = [0, 0];
  for (
    let ancestor: Displayable | undefined = item;
    ancestor && ancestor !== content;
    ancestor = ancestor.getParent()
  ) {
    x += ancestor.getTranslateX();
    y += ancestor.getTranslateY();
  }
  return { x, y };
}

/** State of an item before a change. Keeps the drawing itself, to fade it out if the item is removed. */
abstract class ItemSnapshot<Item extends DiagramNode | DiagramLink> implements Peer {
  readonly position: LayoutPoint;
  readonly labelMatrix: Matrix | undefined;

  constructor(
    readonly item: Item,
    content: Displayable,
  ) {
    this.position = getPosition(item, content);
    this.labelMatrix = item.getLabelMatrix();
  }

  getId(): Id {
    return this.item.getId();
  }

  /** `container` lies on top of the new picture, at the position of the old content. */
  animateDelete(handler: DataAnimationHandler, container: Container): void {
    container.addChild(this.item);
    this.item.setTranslate(this.position.x, this.position.y);
    fadeOut(this.item, handler);
  }
}

export class NodeSnapshot extends ItemSnapshot<DiagramNode> {
  readonly isDisclosed: boolean;
  readonly bounds: Rectangle | undefined;
  /** Relative to the surrounding container. */
  readonly matrix: Matrix;
  readonly iconBounds: Rectangle | undefined;
  readonly iconFill: Fill | undefined;
  readonly boxSize: Rectangle | undefined;
  readonly children: readonly NodeSnapshot[];

  constructor(node: DiagramNode, content: Displayable) {
    super(node, content);
    this.isDisclosed = node.isDisclosed();
    this.bounds = node.getContentBounds();
    this.matrix = node.getMatrix();
    this.iconBounds = node.getIcon()?.getCenterDimensions();
    this.iconFill = node.getIcon()?.getFill();
    this.boxSize = node.getContainerBox()?.getDimensions();
    this.children = node.children.map((child) => new NodeSnapshot(child, content));
  }
}

export class LinkSnapshot extends ItemSnapshot<DiagramLink> {
  readonly points: PathCommands | undefined;
  /** Path of a line that the application has drawn. */
  readonly drawnPath: string | undefined;
  readonly stroke: Stroke | undefined;
  readonly representedIds: readonly Id[];

  constructor(link: DiagramLink, content: Displayable) {
    super(link, content);
    this.points = link.getPoints();
    this.drawnPath = link.getDrawnPath()?.getAttribute('d') ?? undefined;
    this.stroke = link.getStroke();
    this.representedIds = [...link.getRepresentedIds()];
  }
}

/** State of a diagram before a change. */
export class DiagramAnimationState {
  readonly nodes: readonly NodeSnapshot[];
  readonly links: readonly LinkSnapshot[];
  /** Pan and zoom of the content just before the change became visible. */
  matrix: Matrix;

  readonly overview: OverviewSnapshot | undefined;

  constructor({ roots, links }: DiagramPicture, content: Displayable, overview?: DiagramOverview) {
    this.overview = overview && new OverviewSnapshot(overview);
    this.nodes = roots.map((node) => new NodeSnapshot(node, content));
    this.links = [...links.values()].map((link) => new LinkSnapshot(link, content));
    this.matrix = content.getMatrix();
  }
}
