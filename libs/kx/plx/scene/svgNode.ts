import type { Id } from '../component/contract.ts';
import { Matrix, type MatrixComponents } from '../geom/matrix.ts';
import type { Context } from './context.ts';
import { type AttributeValue, createElement, setAttribute, transferAttributes } from './svgElements.ts';

const identity = new Matrix();

/** These attributes use the parent's coordinates, while the transform applies to the content. */
const ATTRS_TRANSFERABLE_TO_OUTER = ['clip-path', 'mask', 'filter'] as const;

/** An SVG element of a drawing, with its transform and its plain attributes. Writes only changes to the page. */
export abstract class SvgNode {
  /**
   * The element that draws. Containers can put a group around it: use `getElem()` for attributes that also affect the
   * children.
   */
  protected readonly _elem: SVGElement;
  readonly #context: Context;
  #id: Id;
  #outerElem: SVGElement | undefined;
  #matrix: Matrix | undefined;
  #isVisible = true;
  #alpha = 1;
  #cursor: string | undefined;
  #properties: Map<string, unknown> | undefined;

  constructor(context: Context, tag: string, id?: Id) {
    this.#context = context;
    this._elem = createElement(tag);
    this.#id = id === '' ? undefined : id;
  }

  getCtx(): Context {
    return this.#context;
  }

  getId(): Id {
    return this.#id;
  }

  /** Writes the id to the page only if `isForPage` is set, because ids of data can occur more than once there. */
  setId(id: Id, isForPage = false): void {
    this.#id = id === '' ? undefined : id;
    if (isForPage) setAttribute(this.getOuterElem(), 'id', this.#id === undefined ? undefined : String(this.#id));
  }

  getElem(): SVGElement {
    return this._elem;
  }

  /** Returns the outermost element of this node. Clip path, mask and shadow are set on it. */
  getOuterElem(): SVGElement {
    return this.#outerElem ?? this.getElem();
  }

  getMatrix(): Matrix {
    return this.#matrix ?? identity;
  }

  setMatrix(matrix?: Matrix): void {
    const next = matrix?.isIdentity() ? undefined : matrix;
    if (next === this.#matrix || next?.equals(this.#matrix)) return;
    this.#matrix = next;
    const element = this.getElem();
    if (element.hasAttribute('clip-path') || element.hasAttribute('mask')) this.wrapInOuterElem();
    setAttribute(element, 'transform', next?.toSvg());
  }

  /** Keeps scale and rotation. The other setters also change only their own part of the transform. */
  setTranslate(x: number, y: number): void {
    this.#modify({ [Matrix._DECOMP_TX]: x, [Matrix._DECOMP_TY]: y });
  }

  getTranslateX(): number {
    return this.getMatrix().tx;
  }

  setTranslateX(x: number): void {
    this.#modify({ [Matrix._DECOMP_TX]: x });
  }

  getTranslateY(): number {
    return this.getMatrix().ty;
  }

  setTranslateY(y: number): void {
    this.#modify({ [Matrix._DECOMP_TY]: y });
  }

  setScale(x: number, y: number): void {
    this.#modify({ [Matrix._DECOMP_SX]: x, [Matrix._DECOMP_SY]: y });
  }

  getScaleX(): number {
    return this.getMatrix()._decompose()[Matrix._DECOMP_SX];
  }

  setScaleX(x: number): void {
    this.#modify({ [Matrix._DECOMP_SX]: x });
  }

  getScaleY(): number {
    return this.getMatrix()._decompose()[Matrix._DECOMP_SY];
  }

  setScaleY(y: number): void {
    this.#modify({ [Matrix._DECOMP_SY]: y });
  }

  /** In radians. */
  getRotation(): number {
    return this.getMatrix()._decompose()[Matrix._DECOMP_R];
  }

  setRotation(angle: number): void {
    this.#modify({ [Matrix._DECOMP_R]: angle });
  }

  getVisible(): boolean {
    return this.#isVisible;
  }

  setVisible(isVisible: boolean): void {
    if (isVisible === this.#isVisible) return;
    this.#isVisible = isVisible;
    setAttribute(this.getElem(), 'visibility', isVisible ? undefined : 'hidden');
  }

  getAlpha(): number {
    return this.#alpha;
  }

  setAlpha(alpha: number): void {
    // Animations pass tiny numbers on their way to 0. Writes 0 instead, because such numbers would be written with an
    // exponent.
    const next = alpha < 0.00001 ? 0 : alpha;
    if (next === this.#alpha) return;
    this.#alpha = next;
    setAttribute(this.getElem(), 'opacity', next, 1);
  }

  getCursor(): string | undefined {
    return this.#cursor;
  }

  setCursor(cursor?: string): void {
    this.#cursor = cursor;
    setAttribute(this.getElem(), 'cursor', cursor || undefined);
  }

  setMouseEnabled(isEnabled: boolean): void {
    this.getElem().setAttribute('pointer-events', isEnabled ? 'visiblePainted' : 'none');
  }

  /** Aligns edges with whole pixels instead of smoothing them. */
  setPixelHinting(isOn: boolean): void {
    setAttribute(this._elem, 'shape-rendering', isOn ? 'crispEdges' : undefined);
  }

  GetProperty(name: string): unknown {
    return this.#properties?.get(name);
  }

  SetProperty(name: string, value: unknown): this {
    this.#properties ??= new Map();
    this.#properties.set(name, value);
    return this;
  }

  /** Stores a property that is also an attribute of the drawing element. */
  SetSvgProperty(name: string, value: AttributeValue, initial?: string | number): this {
    if (value === this.GetProperty(name)) return this;
    this.SetProperty(name, value);
    setAttribute(this._elem, name, value, initial);
    this.SvgPropertyChanged(name);
    return this;
  }

  /** Called after a property has changed. Override it to update things that depend on the geometry. */
  protected SvgPropertyChanged(_name: string): void {}

  protected getNumber(name: string): number {
    const value = this.GetProperty(name);
    return typeof value === 'number' ? value : 0;
  }

  protected hasTransform(): boolean {
    return this.#matrix !== undefined;
  }

  /** Puts a group around the element, if there is none yet, for attributes that use the parent's coordinates. */
  protected wrapInOuterElem(): void {
    if (this.#outerElem) return;
    const element = this.getElem();
    const outer = createElement('g', this.#id === undefined ? undefined : `${this.#id}_outer`);
    element.replaceWith(outer);
    outer.append(element);
    transferAttributes(element, outer, ATTRS_TRANSFERABLE_TO_OUTER);
    this.#outerElem = outer;
  }

  #modify(changes: { readonly [Component in keyof MatrixComponents & number]?: number }): void {
    const components = this.getMatrix()._decompose();
    Object.assign(components, changes);
    this.setMatrix(Matrix._recompose(components));
  }
}
