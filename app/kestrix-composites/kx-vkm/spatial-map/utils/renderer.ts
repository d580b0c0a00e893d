import type { MultiPolygon } from 'geojson';
import type { MapView } from './projection.ts';

/** Draws the map below the pins, and lets the user move it. */
export interface Renderer {
  /** Receives touches. It contains the pins, so that users can also drag the map by them. */
  readonly surface: HTMLElement;
  /** Shows the view at once, without notifying the owner. */
  show(view: MapView): void;
  destroy(): void;
}

export interface RendererOptions {
  /** Its `fill` is the color of land, its `color` that of borders, and its background that of the sea. */
  readonly container: HTMLElement;
  readonly outlines: MultiPolygon;
  readonly view: MapView;
  readonly label: string;
  /** Called for each step of a gesture. */
  moved(view: MapView): void;
  /** Called at the end of a gesture. */
  rested(): void;
}

export type CreateRenderer = (options: RendererOptions) => Renderer;

function hasWebGl(): boolean {
  const context = document.createElement('canvas').getContext('webgl2');
  // A page can only have a few contexts.
  context?.getExtension('WEBGL_lose_context')?.loseContext();
  return context !== null;
}

export async function loadRenderer(): Promise<CreateRenderer> {
  if (hasWebGl()) return (await import('./vectorRenderer.ts')).createVectorRenderer;
  const { OutlineRenderer } = await import('./outlineRenderer.ts');
  return (options) => new OutlineRenderer(options);
}
