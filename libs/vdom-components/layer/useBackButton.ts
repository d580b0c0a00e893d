import { useContext, useLayoutEffect } from 'preact/hooks';
import { useLatest } from '../hooks/useLatest.ts';
import { LayerContext } from './layerContext.ts';

/** While the layer of a component is open, the back button of a phone leaves that, and nothing else. */
export function useBackButton(isOpen: boolean, leave: () => void): void {
  const { followBack } = useContext(LayerContext);
  const latest = useLatest(leave);
  useLayoutEffect(() => (isOpen ? followBack?.(() => latest.current()) : undefined), [isOpen, followBack, latest]);
}
