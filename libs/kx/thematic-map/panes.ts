import type { TouchedElements } from '../panzoom/index.ts';
import { Matrix } from '../plx/geom/matrix.ts';
import { Container } from '../plx/scene/container.ts';
import type { Context } from '../plx/scene/context.ts';

/** What a map is drawn in, from the ground up. */
export class MapPanes {
  /** Areas are scaled with the map. */
  readonly ground: Container;
  readonly areas: Container;
  readonly dataAreas: Container;
  /** Everything else lies over them and keeps its size, or its width. */
  readonly overlay: Container;
  readonly links: Container;
  readonly markers: Container;
  readonly labels: Container;

  constructor(context: Context) {
    const createPane = (parent: Container, role?: string) => {
      const pane = new Container(context);
      if (role) pane.setAriaRole(role);
      parent.addChild(pane);
      return pane;
    };
    this.ground = new Container(context);
    this.areas = createPane(this.ground);
    this.dataAreas = createPane(this.ground, 'region');
    this.overlay = new Container(context);
    this.markers = createPane(this.overlay, 'region');
    this.labels = createPane(this.overlay);
    this.links = createPane(this.overlay, 'region');
  }

  /** Takes the picture away. Its elements stay as long as a finger is on them. */
  remove(touchedElements: TouchedElements): void {
    for (const part of [this.ground, this.overlay]) {
      touchedElements.retire(part.getElem(), () => {
        part.removeFromParent();
        part.destroy();
      });
    }
  }

  /** Moves everything over the areas to where these are shown by the matrix. */
  follow(matrix: Matrix): void {
    const moved = new Matrix(1, 0, 0, 1, matrix.tx, matrix.ty);
    this.markers.setMatrix(moved);
    this.labels.setMatrix(moved);
    this.links.setMatrix(matrix);
  }
}
