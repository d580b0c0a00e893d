import { createElement, render } from 'preact';
import { act as promiseOfAct } from 'preact/test-utils';
import { afterEach, beforeEach } from 'vitest';

/** Immediately renders the changes that the work causes, including effects. */
export function act(work: () => void): void {
  void promiseOfAct(work);
}

/** Lets the tests of a file try hooks on a button, and cleans up after each test. */
export function useProbe() {
  let host: HTMLElement;

  beforeEach(() => {
    host = document.createElement('div');
    document.body.append(host);
  });

  afterEach(() => {
    act(() => render(null, host));
    host.remove();
  });

  return {
    /** Renders a button with the props that the hooks return. Returns a function that renders it again. */
    show(useHooks: () => object): () => void {
      const Probe = () => createElement('button', { type: 'button', ...useHooks() });
      const draw = () => act(() => render(createElement(Probe, null), host));
      draw();
      return draw;
    },

    get button(): HTMLButtonElement {
      const button = host.querySelector('button');
      if (!button) throw new Error('No button is shown.');
      return button;
    },

    get host(): HTMLElement {
      return host;
    },

    /** Sends events to the button, and renders the changes that they cause. */
    send(...events: readonly Event[]): void {
      act(() => {
        for (const event of events) this.button.dispatchEvent(event);
      });
    },
  };
}
