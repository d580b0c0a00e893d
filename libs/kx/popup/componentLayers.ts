/** The ways out of the layers that components show without the popup service, the topmost last. */
const leaves: (() => void)[] = [];

export function followBack(leave: () => void): () => void {
  leaves.push(leave);
  return () => {
    const index = leaves.lastIndexOf(leave);
    if (index >= 0) leaves.splice(index, 1);
  };
}

/** False when no component has a layer open. */
export function leaveComponentLayer(): boolean {
  const leave = leaves.at(-1);
  leave?.();
  return leave !== undefined;
}
