import type { ComponentChildren } from 'preact';
import { useContext, useMemo, useState } from 'preact/hooks';
import { LayerContext } from './layerContext.ts';

/**
 * Provides a host for the popups of the components inside, after all other content. If there already is a host around,
 * that one is used.
 */
export function LayerManager({ children }: { readonly children?: ComponentChildren }) {
  const outer = useContext(LayerContext);
  const [host, setHost] = useState<Element>();
  const ownContext = useMemo(() => (host ? { getHost: () => host } : {}), [host]);
  const isOutermost = !outer.getHost;
  return (
    <LayerContext.Provider value={isOutermost ? ownContext : outer}>
      {children}
      {isOutermost && <div id="__kx_layerhost_container" ref={(element) => void (element && setHost(element))} />}
    </LayerContext.Provider>
  );
}
