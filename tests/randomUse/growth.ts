/** What a page holds once a piece was left. */
export interface Holdings {
  readonly nodes: number;
  readonly listeners: number;
  readonly kilobytes: number;
}

/** Less than this in a round is no leak worth the search, such as what the browser keeps for itself. */
const least: Holdings = { nodes: 4, listeners: 2, kilobytes: 150 };

/** Says what grew in each round but the first, which also fills what is kept on purpose. */
export function findGrowth(rounds: readonly Holdings[]): readonly string[] {
  const names = ['nodes', 'listeners', 'kilobytes'] as const;
  return names.flatMap((name) => {
    const sizes = rounds.map((round) => round[name]);
    const steps = sizes.slice(1).map((size, index) => size - (sizes[index] ?? 0));
    const isLeak = steps.length > 1 && steps.every((step) => step >= least[name]);
    return isLeak ? [`${name} grow with each round: ${sizes.join(', ')}`] : [];
  });
}
