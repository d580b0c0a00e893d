import type { Id } from '../component/contract.ts';
import { createPathArray, getPathString, type PathCommands } from '../geom/pathCommands.ts';
import type { Context } from '../scene/context.ts';
import { Agent } from '../util/agent.ts';
import { Shape } from './shape.ts';

export class Path extends Shape {
  #commands: PathCommands | undefined;

  constructor(context: Context, commands?: string | PathCommands, id?: Id) {
    super(context, 'path', id);
    if (typeof commands === 'string') this.setCmds(commands);
    else this.setCommandsArray(commands);
  }

  /** Returns path data, as in the "d" attribute. */
  getCmds(): string {
    return String(this.GetProperty('d') ?? '');
  }

  /** Empty path data has no effect. */
  setCmds(data: string): this {
    this.#commands = undefined;
    return data ? this.SetSvgProperty('d', data) : this;
  }

  getCommandsArray(): PathCommands {
    this.#commands ??= createPathArray(this.getCmds());
    return this.#commands;
  }

  setCommandsArray(commands?: PathCommands): this {
    this.setCmds(commands ? getPathString(commands) : '');
    this.#commands = commands;
    return this;
  }

  override copyShape(): Shape {
    return new Path(this.getCtx(), this.getCmds());
  }

  /** Screen readers on phones skip paths, but find a group with a label. */
  protected override GetAriaElem(): SVGElement {
    if (Agent.isTouchDevice()) this.CreateChildGroupElem();
    return super.GetAriaElem();
  }
}
