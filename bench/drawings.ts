export const [width, height] = [380, 300];

/** What a drawing of either side can do. */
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

/** What changes has been on show before. */
export function show<Drawing extends Drawn>(drawing: Drawing): Drawing {
  drawing.draw(0);
  document.querySelector('text')?.getBoundingClientRect();
  return drawing;
}

/**
 * The last one of either side. Once nothing is left of a chart, the engine throws away the code that it has compiled for its objects,
 * and the next run would measure the compiler.
 */
const kept: Drawn[] = [];

export function cleanUp(drawing: Drawn): void {
  drawing.end();
  kept.push(drawing);
  kept.splice(0, kept.length - 2);
}
