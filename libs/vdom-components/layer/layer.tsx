import { type ComponentChildren, createPortal } from 'preact';
import { useContext, useLayoutEffect, useRef, useState } from 'preact/hooks';
import { LayerContext } from './layerContext.ts';

/**
 * Shows its children in a separate layer, which the surrounding page can neither clip nor cover. They appear a little
 * later than the component itself. Layers that open later are in front of earlier ones.
 */
export function Layer({ children }: { readonly children?: ComponentChildren }) {
  const { getHost, linkLayer } = useContext(LayerContext);
  const [container, setContainer] = useState<HTMLElement>();
  const attached = useRef<{ readonly host: Element; readonly container: HTMLElement }>(undefined);

  // Looks up the host after each rendering, since a host that belongs to a popup is removed with it.
  useLayoutEffect(() => {
    const host = getHost?.();
    if (host === attached.current?.host) return;
    attached.current?.container.remove();
    attached.current = undefined;
    if (host) {
      attached.current = { host, container: host.ownerDocument.createElement('div') };
      host.append(attached.current.container);
    }
    setContainer(attached.current?.container);
  });
  useLayoutEffect(() => () => attached.current?.container.remove(), []);
  useLayoutEffect(() => (container ? linkLayer?.(container) : undefined), [container, linkLayer]);

  return container ? createPortal(children, container) : null;
}
