import { Component, type ComponentChildren } from 'preact';
import { Watcher } from '../../observable/index.ts';
import { getRenderer, watchRenderer } from './renderCallback.ts';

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
  readonly #stopWatching = watchRenderer(this.props.template, () => this.forceUpdate());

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
    this.#stopWatching();
  }
}

/** Result of one call of the render function. Reports when it's outdated. */
class Rendering extends Watcher {
  result: ComponentChildren;
  #hasRendered = false;

  constructor(
    private readonly render: () => ComponentChildren,
    private readonly onOutdated: () => void,
  ) {
    super();
  }

  protected override run(): void {
    if (this.#hasRendered) this.onOutdated();
    else this.result = this.render();
    this.#hasRendered = true;
  }
}
