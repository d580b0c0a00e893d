import type { ComponentChildren } from 'preact';
import { useContext, useMemo, useState } from 'preact/hooks';
import { LayerContext } from './layerContext.ts';

/** Gives the components inside a host for their popups, after all other content, unless there is one around already. */
export function LayerManager({ children }: { readonly children?: ComponentChildren }) {
  const outer = useContext(LayerContext);
  const [host, setHost] = useState<Element>();
  const own = useMemo(() => (host ? { getHost: () => host } : {}), [host]);
  const isOutermost = !outer.getHost;
  return (
    <LayerContext.Provider value={isOutermost ? own : outer}>
      {children}
      {isOutermost && <div id="__kx_layerhost_container" ref={(element) => void (element && setHost(element))} />}
    </LayerContext.Provider>
  );
}
