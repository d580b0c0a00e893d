/** Functions that close the layers of components that don't use the popup service, topmost last. */
const leaves: (() => void)[] = [];

/** Adds a function that closes a component's layer. Returns a function that removes it when the layer is closed. */
export function registerBackHandler(leave: () => void): () => void {
  leaves.push(leave);
  return () => {
    const index = leaves.lastIndexOf(leave);
    if (index >= 0) leaves.splice(index, 1);
  };
}

/** Closes the topmost of these layers. Returns false if there is none. */
export function closeTopComponentLayer(): boolean {
  const leave = leaves.at(-1);
  leave?.();
  return leave !== undefined;
}
