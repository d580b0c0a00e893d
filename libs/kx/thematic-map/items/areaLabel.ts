import type { Container } from '../../plx/scene/container.ts';
import type { CSSStyle } from '../../plx/style/cssStyle.ts';
import { OutputText } from '../../plx/text/outputText.ts';
import { TextUtils } from '../../plx/text/textUtils.ts';
import type { MapBox } from '../baseMapRecord.ts';
import type { LabelDisplay } from '../mapOptions.ts';

interface AreaLabelOptions {
  readonly display: LabelDisplay;
  readonly style: CSSStyle;
  /** Returns the boxes with space for the label, in the units of the map. */
  readonly getBoxes: () => readonly MapBox[];
}

/** Label of an area. It keeps its size when the map zooms, and appears when the area has enough space. */
export class ThematicMapAreaLabel {
  readonly #container: Container;
  readonly #options: AreaLabelOptions;
  #boxes: readonly MapBox[] | undefined;
  #size: { readonly w: number; readonly h: number } | undefined;
  /** Created when it's first shown: maps have thousands of areas, and most labels are never visible. */
  #node: OutputText | undefined;
  #alpha = 1;
  #isShown = true;

  constructor(
    readonly text: string,
    container: Container,
    options: AreaLabelOptions,
  ) {
    this.#container = container;
    this.#options = options;
  }

  /** Called for every frame of a zoom. */
  update(zoom: number): void {
    const box = this.#findBox(zoom);
    if (!box) {
      this.#node?.removeFromParent();
      return;
    }
    this.#node ??= this.#createNode();
    this.#node.setTranslate((box[0] + box[2] / 2) * zoom, (box[1] + box[3] / 2) * zoom);
    if (!this.#node.getParent()) this.#container.addChild(this.#node);
  }

  /** Takes effect with the next update. */
  setShown(isShown: boolean): void {
    this.#isShown = isShown;
  }

  setAlpha(alpha: number): void {
    this.#alpha = alpha;
    this.#node?.setAlpha(alpha);
  }

  destroy(): void {
    this.#node?.removeFromParent();
    this.#node?.destroy();
    this.#node = undefined;
  }

  #findBox(zoom: number): MapBox | undefined {
    const { display, style, getBoxes } = this.#options;
    if (display === 'off' || !this.#isShown) return undefined;
    this.#boxes ??= getBoxes();
    if (display === 'on') return this.#boxes[0];
    this.#size ??= TextUtils.getTextStringDimensions(this.#container.getCtx(), this.text, style);
    const { w, h } = this.#size;
    return this.#boxes.find(([, , width, height]) => width * zoom >= w && height * zoom >= h);
  }

  #createNode(): OutputText {
    const node = new OutputText(this.#container.getCtx(), this.text);
    node.setCSSStyle(this.#options.style);
    node.alignCenter();
    node.alignMiddle();
    node.setMouseEnabled(false);
    node.setAlpha(this.#alpha);
    return node;
  }
}
