import { createPathArray, type PathCommands } from '../../plx/geom/pathCommands.ts';
import { LayoutItem } from './layoutItem.ts';

/** A link between two nodes. A promoted link represents links to nodes in closed containers. */
export class DiagramLayoutContextLink extends LayoutItem {
  #startId: unknown;
  #endId: unknown;
  #points: PathCommands | undefined;
  #startConnectorOffset = 0;
  #endConnectorOffset = 0;
  #width = 1;
  #isPromoted = false;
  #coordinateSpace: unknown;

  getStartId(): unknown {
    return this.#startId;
  }

  setStartId(id: unknown): void {
    this.#startId = id;
  }

  getEndId(): unknown {
    return this.#endId;
  }

  setEndId(id: unknown): void {
    this.#endId = id;
  }

  /** Returns the points as they were set. Path data that was set as text is returned as a list of commands. */
  getPoints(): PathCommands | undefined {
    return this.#points;
  }

  /** Takes coordinates such as [x1, y1, x2, y2], or a path as a list of commands or as text. */
  setPoints(points: PathCommands | string | undefined): void {
    this.#points = typeof points === 'string' ? createPathArray(points) : points;
    this.markPlaced();
  }

  /** Returns how far the connector at the start extends beyond the first point. */
  getStartConnectorOffset(): number {
    return this.#startConnectorOffset;
  }

  setStartConnectorOffset(offset: number): void {
    this.#startConnectorOffset = offset;
  }

  getEndConnectorOffset(): number {
    return this.#endConnectorOffset;
  }

  setEndConnectorOffset(offset: number): void {
    this.#endConnectorOffset = offset;
  }

  getLinkWidth(): number {
    return this.#width;
  }

  setLinkWidth(width: number): void {
    this.#width = width;
  }

  isPromoted(): boolean {
    return this.#isPromoted;
  }

  setPromoted(isPromoted: boolean): void {
    this.#isPromoted = isPromoted;
  }

  getCoordinateSpace(): unknown {
    return this.#coordinateSpace;
  }

  /** Sets the container whose content area the points are relative to. Undefined means the whole diagram. */
  setCoordinateSpace(containerId: unknown): void {
    this.#coordinateSpace = containerId;
    this.markPlaced();
  }

  copyFrom(other: DiagramLayoutContextLink): void {
    this.#points = other.#points;
    this.#coordinateSpace = other.#coordinateSpace;
    this.copyLabel(other);
    if (this.#points) this.markPlaced();
  }
}
