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
  const textsByScope: Record<'standard' | 'global' | 'regional', string[]> = { standard: [], global: [], regional: [] };
  const seenIds = new Set<string>();
  for (const { scriptId, active, isStandard, assignedRegions } of entries) {
    if (seenIds.has(scriptId)) continue;
    seenIds.add(scriptId);
    if (!active) continue;
    const texts = ((isStandard ? standard : custom) ?? [])
      .filter((script) => script.scriptId === scriptId)
      .map(({ content }) => content ?? '');
    if (isStandard) textsByScope.standard.push(...texts);
    else {
      const list = assignedRegions?.[0] === 'global' ? textsByScope.global : textsByScope.regional;
      list.push(...texts.map((text) => `${utilityFunctions}\n${text}`));
    }
  }
  return [...textsByScope.standard, ...textsByScope.global.slice(0, 1), ...textsByScope.regional.slice(0, 1)];
}
