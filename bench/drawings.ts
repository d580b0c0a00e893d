export const [width, height] = [380, 300];

/** Operations on a drawing, for both sides of the comparison. */
export interface Drawn {
  draw(round: number): void;
  end(): void;
}

export function makeHost(): HTMLElement {
  const host = document.createElement('div');
  host.className = 'kx-plxbase';
  Object.assign(host.style, { position: 'absolute', left: '0', top: '0', width: `${width}px`, height: `${height}px` });
  document.body.append(host);
  return host;
}

/** Draws the initial state, so that the measurement only contains changes. */
export function show<Drawing extends Drawn>(drawing: Drawing): Drawing {
  drawing.draw(0);
  document.querySelector('text')?.getBoundingClientRect();
  return drawing;
}

/**
 * Last drawing of each side. If no drawing were left, the JavaScript engine would discard the compiled code for its
 * objects, and the next run would include compiling it again.
 */
const lastDrawings: Drawn[] = [];

export function cleanUp(drawing: Drawn): void {
  drawing.end();
  lastDrawings.push(drawing);
  lastDrawings.splice(0, lastDrawings.length - 2);
}
