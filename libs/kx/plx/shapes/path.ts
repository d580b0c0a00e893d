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

  /** Path data, as the "d" attribute has them. */
  getCmds(): string {
    return String(this.GetProperty('d') ?? '');
  }

  /** Empty path data change nothing. */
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

  /** Screen readers of phones find a labelled group, where they pass over a path. */
  protected override GetAriaElem(): SVGElement {
    if (Agent.isTouchDevice()) this.CreateChildGroupElem();
    return super.GetAriaElem();
  }
}
