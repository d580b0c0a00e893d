/**
 * Calls back when a drag has ended, even if its source is redrawn in the meantime. Browsers then notify only the old
 * element, or none at all.
 */
export function awaitDragEnd(source: Element, end: (event: DragEvent) => void, signal: AbortSignal): void {
  source.addEventListener('dragend', (event) => event instanceof DragEvent && end(event), { signal });
  // Browsers send no mouse events during a drag. If one arrives without a pressed button, the drag has ended.
  const handleMouse = ({ buttons }: MouseEvent) => {
    if (buttons === 0 && !source.isConnected) end(new DragEvent('dragend'));
  };
  document.addEventListener('mousemove', handleMouse, { signal });
}
