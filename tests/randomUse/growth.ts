/** Resources that the browser still uses after a page of the workbench was closed. */
export interface ResourceUsage {
  readonly nodes: number;
  readonly listeners: number;
  readonly kilobytes: number;
}

/** Minimum growth in a round to count as a leak. Less can be the browser's own caches. */
const minimumGrowth: ResourceUsage = { nodes: 4, listeners: 2, kilobytes: 150 };

/** Describes what grew in every round. The first round doesn't count, because it also fills caches. */
export function findLeaks(rounds: readonly ResourceUsage[]): readonly string[] {
  const names = ['nodes', 'listeners', 'kilobytes'] as const;
  return names.flatMap((name) => {
    const sizes = rounds.map((round) => round[name]);
    const steps = sizes.slice(1).map((size, index) => size - (sizes[index] ?? 0));
    const isLeak = steps.length > 1 && steps.every((step) => step >= minimumGrowth[name]);
    return isLeak ? [`${name} grow with each round: ${sizes.join(', ')}`] : [];
  });
}
