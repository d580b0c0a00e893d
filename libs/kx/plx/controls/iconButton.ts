import type { Id } from '../component/contract.ts';
import { PathUtils } from '../geom/pathUtils.ts';
import type { Context } from '../scene/context.ts';
import { Path } from '../shapes/path.ts';
import type { Shape } from '../shapes/shape.ts';
import { OutputText, type TextIcon } from '../text/outputText.ts';
import { Agent } from '../util/agent.ts';
import { type ButtonCallback, Pressable } from './pressable.ts';
import './buttons.css';

export interface IconButtonOptions {
  /** Shape behind the icon. By default, it's a square with rounded corners. */
  readonly background?: Shape | undefined;
  readonly id?: Id;
  readonly callback?: ButtonCallback | undefined;
}

/** Creates a background that is slightly larger than the icon. */
function createBackground(context: Context, size: number): Path {
  const [padding, radius] = [4, 4];
  const side = size + 2 * padding;
  const corners = [radius, radius, radius, radius] as const;
  const background = new Path(context, PathUtils.roundedRectangle(-padding, -padding, side, side, ...corners));
  background.setPixelHinting(Agent.getDevicePixelRatio() > 1);
  return background;
}

/** Button with an icon from the icon font. Style sheets define how its states look. */
export class IconButton extends Pressable {
  readonly #chroming: string;

  /** `chroming` is a part of the button's CSS class, such as "outlined" or "borderless". */
  constructor(
    context: Context,
    chroming: string,
    icon: TextIcon,
    { background = createBackground(context, icon.size), id, callback }: IconButtonOptions = {},
  ) {
    super(context, id);
    this.#chroming = chroming;
    this.setCallback(callback);
    const backgroundShape = background.copyShape();
    backgroundShape.setClassName('kx-plx-button-background');
    this.addChild(backgroundShape);
    // Receives the pointer events. It's transparent unless the caller has filled it, so that the styled shape below is
    // visible.
    if (!background.getFill()) background.setInvisibleFill();
    this.addChild(background);
    this.addChild(OutputText.createIcon(context, icon));
    this.#writeClasses();
  }

  protected override showState(): void {
    this.#writeClasses();
  }

  #writeClasses(): void {
    const isEnabled = this.isEnabled();
    const classes: Readonly<Record<string, boolean>> = {
      [`kx-plx-button-${this.#chroming}`]: true,
      'kx-selected': this.isToggleEnabled() && this.isToggled(),
      'kx-unselected': this.isToggleEnabled() && !this.isToggled(),
      'kx-disabled': !isEnabled,
      'kx-hover': isEnabled && this.isOver,
      'kx-active': isEnabled && this.isDown,
    };
    this.setClassName(
      Object.keys(classes)
        .filter((name) => classes[name])
        .join(' '),
    );
  }
}
