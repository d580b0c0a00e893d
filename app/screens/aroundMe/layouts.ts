import { log } from 'vkcore';
import type { ViewType } from '../../layout/definition.ts';
import type { LayoutTemplate } from '../../layout/layoutTemplate.ts';
import { getLayout, ViewTypes } from '../../layout/viewConstructor.ts';
import type { NearbyType } from './locatedRecords.ts';

/** Layouts by type. Types whose layout can't be loaded are missing. */
export type NearbyLayouts = Readonly<Partial<Record<NearbyType, LayoutTemplate>>>;

async function loadLayouts(types: readonly NearbyType[], view: ViewType): Promise<NearbyLayouts> {
  const load = async (type: NearbyType) => {
    try {
      return [[type, await getLayout(type, view)] as const];
    } catch (error) {
      log.VKCoreLogger.getLogger().error('aroundMe:_fetchLayouts', error);
      return [];
    }
  };
  return Object.fromEntries((await Promise.all(types.map(load))).flat());
}

/** Loads the layouts of the cards at the pins, and of the rows in the list. */
export async function loadNearbyLayouts(types: readonly NearbyType[]) {
  const [carouselLayoutTemplate, listLayoutTemplate] = await Promise.all([
    loadLayouts(types, ViewTypes.LIST),
    loadLayouts(types, ViewTypes.SEARCH),
  ]);
  return { carouselLayoutTemplate, listLayoutTemplate };
}
