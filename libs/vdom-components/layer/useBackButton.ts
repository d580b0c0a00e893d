import { useContext, useLayoutEffect } from 'preact/hooks';
import { useLatest } from '../hooks/useLatest.ts';
import { LayerContext } from './layerContext.ts';

/** While a component's layer is open, the back button of a phone only leaves that layer. */
export function useBackButton(isOpen: boolean, leave: () => void): void {
  const { registerBackHandler } = useContext(LayerContext);
  const latest = useLatest(leave);
  useLayoutEffect(
    () => (isOpen ? registerBackHandler?.(() => latest.current()) : undefined),
    [isOpen, registerBackHandler, latest],
  );
}
