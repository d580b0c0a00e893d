/*
 * Reads the layouts for sharing meetings and emails from the application definition, and can
 * reduce them to the active ones. Roles and regions aren't checked here, unlike for reports.
 * Without layouts in the definition, the result is undefined; if none is active, it's an empty
 * list.
 */
import { Runtime } from '../../runtime/runtime.ts';
import type { Layout } from '../applicationDefinition.ts';
import { isActive, readDefinitionMember } from './layouts.ts';

type Layouts = readonly Layout[] | undefined;

/** The pages on which users share records and files. */
export class SharePageDefinitionProvider {
  static getInstance(): SharePageDefinitionProvider {
    return Runtime.current.get(SharePageDefinitionProvider);
  }

  getMeetingSharePageLayouts(): Promise<Layouts> {
    return readDefinitionMember(({ sharePage }) => sharePage?.meeting?.layouts);
  }

  getEmailSharePageLayouts(): Promise<Layouts> {
    return readDefinitionMember(({ sharePage }) => sharePage?.email?.layouts);
  }

  async getActiveMeetingSharePageLayouts(): Promise<Layouts> {
    return (await this.getMeetingSharePageLayouts())?.filter(isActive);
  }

  async getActiveEmailSharePageLayouts(): Promise<Layouts> {
    return (await this.getEmailSharePageLayouts())?.filter(isActive);
  }
}
