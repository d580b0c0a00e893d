import type { TouchedElements } from '../panzoom/index.ts';
import { Matrix } from '../plx/geom/matrix.ts';
import { Container } from '../plx/scene/container.ts';
import type { Context } from '../plx/scene/context.ts';

/** Containers in which a map is drawn. */
export class MapPanes {
  /** Contains the areas, which are scaled with the map. */
  readonly background: Container;
  readonly areas: Container;
  readonly dataAreas: Container;
  /**
   * Contains everything that is drawn in front of the areas. Links keep their width when the map zooms, labels their
   * size.
   */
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
    this.background = new Container(context);
    this.areas = createPane(this.background);
    this.dataAreas = createPane(this.background, 'region');
    this.overlay = new Container(context);
    this.markers = createPane(this.overlay, 'region');
    this.labels = createPane(this.overlay);
    this.links = createPane(this.overlay, 'region');
  }

  /** Removes the picture. Touched elements stay in the document until the touch ends. */
  remove(touchedElements: TouchedElements): void {
    for (const part of [this.background, this.overlay]) {
      touchedElements.removeWhenReleased(part.getElem(), () => {
        part.removeFromParent();
        part.destroy();
      });
    }
  }

  /** Aligns the markers, labels and links with the new position of the areas. */
  alignWithAreas(matrix: Matrix): void {
    const translation = new Matrix(1, 0, 0, 1, matrix.tx, matrix.ty);
    this.markers.setMatrix(translation);
    this.labels.setMatrix(translation);
    this.links.setMatrix(matrix);
  }
}
