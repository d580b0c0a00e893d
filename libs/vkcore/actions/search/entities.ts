/*
 * Loads the names of searchable object types into the state, through one phase object that the
 * fetch and the exported action creators share.
 */
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { searchInfo } from '../../search/service/searchHooks.ts';
import { ActionTypes } from '../../state/actionTypes.ts';
import type { FunctionAction } from '../../state/store.ts';
import { readOnce } from '../answers.ts';
import { phaseAt } from '../phases.ts';

/**
 * Has no key, unlike the phases of a search, so all callers share one list and one loading flag.
 */
const phase = phaseAt('ELASTIC_ENTITIES', {});

export const elasticEntitiesLoading = (isLoading: boolean) => phase.loading(isLoading);
export const elasticEntitiesSuccess = (data: readonly string[]) => phase.success(data);
export const elasticEntitiesError = (message: string) => phase.failure(message);
export const elasticEntitiesReset = () => ({ type: ActionTypes.ELASTIC_ENTITIES_RESET }) as const;

/** Fetches the names of the object types that the search service supports. */
export const fetchEntities = (): FunctionAction<Promise<void>> =>
  readOnce(phase, async () => {
    try {
      return await searchInfo.getAllResourceNames();
    } catch (error) {
      VKCoreLogger.getLogger().error('_fetchEntities action Error: ', error);
      // Rethrown after logging, because readOnce would otherwise receive undefined as if it were
      // the answer.
      throw error;
    }
  });
