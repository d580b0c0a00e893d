import { afterEach, beforeEach } from 'vitest';
import { Context } from '../plx/scene/context.ts';
import { Agent } from '../plx/util/agent.ts';

/** Provides each test of a file with a context to draw in, in the start corner of the page, and takes it away after it. */
export function useDrawing(width = 300, height = 200) {
  let host: HTMLElement;
  let context: Context;

  beforeEach(() => {
    host = document.createElement('div');
    host.className = 'kx-plxbase';
    host.style.cssText = `position: absolute; top: 0; left: 0; width: ${width}px; height: ${height}px`;
    document.body.append(host);
    context = new Context(host);
    Object.assign(context.getSvgDocument().style, { width: '100%', height: '100%' });
  });

  afterEach(() => {
    context.destroy();
    host.remove();
    Agent.setTouchDevice(undefined);
  });

  return {
    get host(): HTMLElement {
      return host;
    },

    get context(): Context {
      return context;
    },
  };
}
