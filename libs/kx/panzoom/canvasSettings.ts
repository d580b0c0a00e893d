import { Container } from '../plx/scene/container.ts';
import type { Context } from '../plx/scene/context.ts';
import { ToolkitUtils } from '../plx/scene/toolkitUtils.ts';
import { constrain, type Limits } from './limits.ts';

/** Along which axes the content can be moved. */
export type PanDirection = 'auto' | 'x' | 'y';

/** What the user may do with a canvas, and how far the content may go. Places and lengths are in pixels of the canvas. */
export abstract class CanvasSettings extends Container {
  protected width: number;
  protected height: number;
  protected isElastic = false;
  #panX: Limits = {};
  #panY: Limits = {};
  #zoom: Limits = { min: 0.1, max: 1 };
  #isPanningEnabled = true;
  #panDir: PanDirection = 'auto';
  #isZoomingEnabled = true;
  #isZoomToFitEnabled = true;
  #zoomToFitPadding: number;
  #animDur = 0.5;

  constructor(context: Context, width: number, height: number, padding: number) {
    super(context);
    this.width = width;
    this.height = height;
    this.#zoomToFitPadding = padding;
  }

  getSize(): { readonly width: number; readonly height: number } {
    return { width: this.width, height: this.height };
  }

  setMinPanX(min: number | undefined): void {
    this.#panX = { ...this.#panX, min };
  }

  setMaxPanX(max: number | undefined): void {
    this.#panX = { ...this.#panX, max };
  }

  setMinPanY(min: number | undefined): void {
    this.#panY = { ...this.#panY, min };
  }

  setMaxPanY(max: number | undefined): void {
    this.#panY = { ...this.#panY, max };
  }

  getMinZoom(): number | undefined {
    return this.#zoom.min;
  }

  /** Neither undefined nor 0 is a limit, here as for the maximum. */
  setMinZoom(min: number | undefined): void {
    this.#zoom = { ...this.#zoom, min: min || undefined };
  }

  getMaxZoom(): number | undefined {
    return this.#zoom.max;
  }

  setMaxZoom(max: number | undefined): void {
    this.#zoom = { ...this.#zoom, max: max || undefined };
  }

  isPanningEnabled(): boolean {
    return this.#isPanningEnabled;
  }

  setPanningEnabled(isEnabled: boolean): void {
    this.#isPanningEnabled = isEnabled;
    this.setCursor(this.getCursor());
  }

  getPanDir(): PanDirection {
    return this.#panDir;
  }

  setPanDir(direction: PanDirection): void {
    this.#panDir = direction;
  }

  isZoomingEnabled(): boolean {
    return this.#isZoomingEnabled;
  }

  setZoomingEnabled(isEnabled: boolean): void {
    this.#isZoomingEnabled = isEnabled;
  }

  isZoomToFitEnabled(): boolean {
    return this.#isZoomToFitEnabled;
  }

  setZoomToFitEnabled(isEnabled: boolean): void {
    this.#isZoomToFitEnabled = isEnabled;
  }

  getZoomToFitPadding(): number {
    return this.#zoomToFitPadding;
  }

  setZoomToFitPadding(padding: number): void {
    this.#zoomToFitPadding = padding;
  }

  /** By how much a key moves the content. */
  getPanIncr(): number {
    return 15;
  }

  /** By how much a key or a notch of the wheel zooms. */
  getZoomIncr(): number {
    return 0.05;
  }

  /** In seconds. For owners that animate a pan or zoom of theirs. */
  getAnimDur(): number {
    return this.#animDur;
  }

  setAnimDur(seconds: number): void {
    this.#animDur = seconds;
  }

  /** The one that invites to drag, or the one during a drag. */
  override getCursor(isPressed = false): string | undefined {
    if (!this.#isPanningEnabled) return undefined;
    return isPressed ? ToolkitUtils.getGrabbingCursor() : ToolkitUtils.getGrabCursor();
  }

  ConstrainPanX(x: number): number {
    return constrain(x, this.#panX, this.isElastic ? this.width : undefined);
  }

  ConstrainPanY(y: number): number {
    return constrain(y, this.#panY, this.isElastic ? this.height : undefined);
  }

  ConstrainZoom(zoom: number): number {
    const { min = 0, max = Number.POSITIVE_INFINITY } = this.#zoom;
    return constrain(Math.max(0, zoom), this.#zoom, this.isElastic ? max - min : undefined);
  }

  IsElasticConstraints(): boolean {
    return this.isElastic;
  }

  /** Does a step that must succeed whatever the user may do. */
  protected unrestricted(step: () => void): void {
    const [isPanningEnabled, panDir, isZoomingEnabled] = [this.#isPanningEnabled, this.#panDir, this.#isZoomingEnabled];
    [this.#isPanningEnabled, this.#panDir, this.#isZoomingEnabled] = [true, 'auto', true];
    try {
      step();
    } finally {
      [this.#isPanningEnabled, this.#panDir, this.#isZoomingEnabled] = [isPanningEnabled, panDir, isZoomingEnabled];
    }
  }
}
