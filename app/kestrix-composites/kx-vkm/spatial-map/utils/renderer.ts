import type { MultiPolygon } from 'geojson';
import type { MapView } from './projection.ts';

/** Draws the ground below the pins, and lets the user move it. */
export interface Renderer {
  /** Receives touches, so what lies in it can be dragged as well. */
  readonly surface: HTMLElement;
  /** At once, and without telling its owner. */
  show(view: MapView): void;
  destroy(): void;
}

export interface RendererOptions {
  /** Its `fill` is the colour of land, its `color` that of borders. The sea is its background. */
  readonly container: HTMLElement;
  readonly outlines: MultiPolygon;
  readonly view: MapView;
  readonly label: string;
  /** On each step of a gesture. */
  moved(view: MapView): void;
  /** At the end of a gesture. */
  rested(): void;
}

export type CreateRenderer = (options: RendererOptions) => Renderer;

function hasWebGl(): boolean {
  const context = document.createElement('canvas').getContext('webgl2');
  // A page gets only a few.
  context?.getExtension('WEBGL_lose_context')?.loseContext();
  return context !== null;
}

export async function loadRenderer(): Promise<CreateRenderer> {
  if (hasWebGl()) return (await import('./vectorRenderer.ts')).createVectorRenderer;
  const { OutlineRenderer } = await import('./outlineRenderer.ts');
  return (options) => new OutlineRenderer(options);
}
