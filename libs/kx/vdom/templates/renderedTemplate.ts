import { Component, type ComponentChildren } from 'preact';
import { Watcher } from '../../observable/index.ts';
import { followRenderer, getRenderer } from './renderCallback.ts';

interface RenderedTemplateProps {
  readonly template: Element;
  readonly data: unknown;
}

/**
 * Shows data with the render function of a template. Renders again when the function, or an observable that it has
 * read, changes.
 */
export class RenderedTemplate extends Component<RenderedTemplateProps> {
  #rendering: Rendering | undefined;
  readonly #endFollowing = followRenderer(this.props.template, () => this.forceUpdate());

  override render(): ComponentChildren {
    const { template, data } = this.props;
    this.#rendering?.dispose();
    const rendering = new Rendering(
      () => getRenderer(template)?.(data),
      () => this.forceUpdate(),
    );
    this.#rendering = rendering;
    rendering.start();
    return rendering.result;
  }

  override componentWillUnmount(): void {
    this.#rendering?.dispose();
    this.#endFollowing();
  }
}

/** Result of one call of the render function. Reports when it's outdated. */
class Rendering extends Watcher {
  result: ComponentChildren;
  #isDone = false;

  constructor(
    private readonly render: () => ComponentChildren,
    private readonly onOld: () => void,
  ) {
    super();
  }

  protected override run(): void {
    if (this.#isDone) this.onOld();
    else this.result = this.render();
    this.#isDone = true;
  }
}
