/** Whether a drag leaves an element, and not only something inside it. */
export function isLeaving(element: Element, { relatedTarget, clientX, clientY }: DragEvent): boolean {
  // Safari does not say where the pointer goes.
  const next = relatedTarget ?? document.elementFromPoint(clientX, clientY);
  return !(next instanceof Node && element.contains(next));
}
