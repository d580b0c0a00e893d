import { type ComponentChildren, createPortal } from 'preact';
import { useContext, useLayoutEffect, useRef, useState } from 'preact/hooks';
import { LayerContext } from './layerContext.ts';

/**
 * Shows its children apart from the page around, which can neither cut them off nor lie above them. They come a little
 * later than the component itself. Layers that open later lie above those before them.
 */
export function Layer({ children }: { readonly children?: ComponentChildren }) {
  const { getHost } = useContext(LayerContext);
  const [container, setContainer] = useState<HTMLElement>();
  const place = useRef<{ readonly host: Element; readonly container: HTMLElement }>(undefined);

  // The host is looked up each time: one that belongs to a popup goes with that.
  useLayoutEffect(() => {
    const host = getHost?.();
    if (host === place.current?.host) return;
    place.current?.container.remove();
    place.current = undefined;
    if (host) {
      place.current = { host, container: host.ownerDocument.createElement('div') };
      host.append(place.current.container);
    }
    setContainer(place.current?.container);
  });
  useLayoutEffect(() => () => place.current?.container.remove(), []);

  return container ? createPortal(children, container) : null;
}
