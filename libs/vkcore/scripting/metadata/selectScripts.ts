import type { Script, ScriptMetadata } from './scriptData.ts';

export interface AvailableScripts {
  /** The app's own scripts. */
  readonly standard: readonly Script[] | undefined;
  /** The company's scripts. Undefined while they are disabled. */
  readonly custom: readonly Script[] | undefined;
  readonly utilityFunctions: string;
}

/**
 * Returns the texts to run, in order: all standard scripts, then one script for all regions and one for the user's
 * region.
 */
export function selectScripts(
  entries: readonly ScriptMetadata[],
  { standard, custom, utilityFunctions }: AvailableScripts,
): readonly string[] {
  const chosen: Record<'standard' | 'global' | 'regional', string[]> = { standard: [], global: [], regional: [] };
  const seen = new Set<string>();
  for (const { scriptId, active, isStandard, assignedRegions } of entries) {
    if (seen.has(scriptId)) continue;
    seen.add(scriptId);
    if (!active) continue;
    const texts = ((isStandard ? standard : custom) ?? [])
      .filter((script) => script.scriptId === scriptId)
      .map(({ content }) => content ?? '');
    if (isStandard) chosen.standard.push(...texts);
    else {
      const list = assignedRegions?.[0] === 'global' ? chosen.global : chosen.regional;
      list.push(...texts.map((text) => `${utilityFunctions}\n${text}`));
    }
  }
  return [...chosen.standard, ...chosen.global.slice(0, 1), ...chosen.regional.slice(0, 1)];
}
