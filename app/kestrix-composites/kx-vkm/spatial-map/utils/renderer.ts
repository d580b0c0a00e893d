import type { MultiPolygon } from 'geojson';
import type { MapView } from './projection.ts';

/** Draws the map below the pins, and lets the user move it. */
export interface Renderer {
  /** Receives touches. It contains the pins, so that a drag of the map can also begin on a pin. */
  readonly surface: HTMLElement;
  /** Shows the view at once, without notifying the owner. */
  show(view: MapView): void;
  destroy(): void;
}

export interface RendererOptions {
  /** Its CSS sets the colors of the map: `fill` for land, `color` for borders, and the background for the sea. */
  readonly container: HTMLElement;
  readonly outlines: MultiPolygon;
  readonly view: MapView;
  readonly label: string;
  /** Called for each step of a gesture. */
  onMove(view: MapView): void;
  /** Called at the end of a gesture. */
  onMoveEnd(): void;
}

export type CreateRenderer = (options: RendererOptions) => Renderer;

function hasWebGl(): boolean {
  const context = document.createElement('canvas').getContext('webgl2');
  // Releases the context at once, since a page can only have a few.
  context?.getExtension('WEBGL_lose_context')?.loseContext();
  return context !== null;
}

export async function loadRenderer(): Promise<CreateRenderer> {
  if (hasWebGl()) return (await import('./vectorRenderer.ts')).createVectorRenderer;
  const { OutlineRenderer } = await import('./outlineRenderer.ts');
  return (options) => new OutlineRenderer(options);
}
