/*
 * Looks up actions in the application definition, which is requested anew for each call instead of
 * being kept here. Without actions in the definition, or with an unknown id, the result is
 * undefined.
 */
import { Runtime } from '../../runtime/runtime.ts';
import type { ActionDefinition } from '../applicationDefinition.ts';
import { readDefinitionMember } from './layouts.ts';

export class ActionDefinitionProvider {
  static getInstance(): ActionDefinitionProvider {
    return Runtime.current.get(ActionDefinitionProvider);
  }

  getAllActions(): Promise<readonly ActionDefinition[] | undefined> {
    return readDefinitionMember(({ actions }) => actions);
  }

  async getActionById(id: string): Promise<ActionDefinition | undefined> {
    return (await this.getAllActions())?.find((action) => action.id === id);
  }
}
