import { Context } from 'kxs/kxcontext';
import { measure } from './harness.ts';
import 'kxs/kxgauge';
import 'app/theme/index.css';

const SVG = 'http://www.w3.org/2000/svg';
const count = 50;

interface Host {
  readonly element: HTMLElement;
}

function createHost(): Host {
  const element = document.createElement('main');
  element.dataset.kxBindingProvider = 'none';
  document.body.append(element);
  return { element };
}

/** Both sides read the height at the end, so that styles and layout are included. */
async function drawGauges({ element }: Host): Promise<number> {
  for (let value = 0; value < count; value++) {
    const gauge = document.createElement('kx-status-meter-gauge');
    Object.assign(gauge, {
      value,
      inert: true,
      trackResize: 'off',
      orientation: 'circular',
      innerRadius: 0.81,
      metricLabel: { rendered: 'off' },
    });
    Object.assign(gauge.style, { width: '44px', height: '44px' });
    element.append(gauge);
  }
  await Context.getPageContext().getBusyContext().whenReady();
  return element.offsetHeight;
}

function makePath(color: string, data: string): SVGPathElement {
  const path = document.createElementNS(SVG, 'path');
  path.setAttribute('d', data);
  path.setAttribute('fill', color);
  return path;
}

function pointAt(radius: number, fraction: number): string {
  const angle = fraction * 2 * Math.PI;
  return `${22 + radius * Math.sin(angle)} ${22 - radius * Math.cos(angle)}`;
}

function drawByHand({ element }: Host): number {
  const ringPath = 'M22 1A21 21 0 1 1 22 43A21 21 0 1 1 22 1ZM22 5A17 17 0 1 0 22 39A17 17 0 1 0 22 5Z';
  for (let value = 0; value < count; value++) {
    const ring = document.createElement('div');
    Object.assign(ring.style, { width: '44px', height: '44px' });
    ring.setAttribute('role', 'img');
    ring.setAttribute('aria-label', `${value} percent`);
    const svg = document.createElementNS(SVG, 'svg');
    svg.setAttribute('width', '100%');
    svg.setAttribute('height', '100%');
    const share = value / 100;
    const valuePath = `M22 1A21 21 0 0 1 ${pointAt(21, share)}L${pointAt(17, share)}A17 17 0 0 0 22 5Z`;
    svg.append(makePath('var(--sky-2)', ringPath), makePath('var(--accent)', valuePath));
    ring.append(svg);
    element.append(ring);
  }
  return element.offsetHeight;
}

measure({
  name: `charts/draw ${count} ring gauges`,
  goal: 5,
  prepare: createHost,
  work: drawGauges,
  baseline: drawByHand,
  cleanUp: ({ element }) => element.remove(),
});
