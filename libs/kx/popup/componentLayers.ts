/** Functions that close the layers of components that don't use the popup service, topmost last. */
const closeFunctions: (() => void)[] = [];

/** Adds a function that closes a component's layer. When the layer is closed, call the returned function. */
export function registerBackHandler(close: () => void): () => void {
  closeFunctions.push(close);
  return () => {
    const index = closeFunctions.lastIndexOf(close);
    if (index >= 0) closeFunctions.splice(index, 1);
  };
}

/** Closes the topmost registered layer. Returns false if there is none. */
export function closeTopComponentLayer(): boolean {
  const close = closeFunctions.at(-1);
  close?.();
  return close !== undefined;
}
