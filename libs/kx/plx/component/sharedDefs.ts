import { createElement } from '../scene/svgElements.ts';

const HOLDER_ID = '_plxSharedDefs';

/** Adds a definition that all drawings of the page can refer to. */
export function appendSharedDefs<Definition extends SVGElement>(definition: Definition): Definition {
  getOrCreateDefs().append(definition);
  return definition;
}

/** Call this when the last drawing of the page is destroyed. */
export function removeSharedDefs(): void {
  document.getElementById(HOLDER_ID)?.remove();
}

function getOrCreateDefs(): Element {
  const existingDefs = document.querySelector(`#${HOLDER_ID} defs`);
  if (existingDefs) return existingDefs;
  const holder = document.createElement('div');
  holder.id = HOLDER_ID;
  // Browsers ignore definitions in elements that aren't displayed.
  Object.assign(holder.style, { position: 'absolute', left: '0px', top: '0px', width: '0px', height: '0px' });
  const svg = createElement('svg');
  svg.setAttribute('width', '0px');
  svg.setAttribute('height', '0px');
  const defs = createElement('defs');
  svg.append(defs);
  holder.append(svg);
  document.body.append(holder);
  return defs;
}
