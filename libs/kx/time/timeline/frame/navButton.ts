/*
 * Provides the page button at one end of a timeline, as an icon button that is also a stop for
 * keyboard navigation. A click asks the timeline to turn the page. The spoken label is derived
 * from the enabled state, so it is refreshed whenever that state is set, and the timeline's
 * navigation decides where a key press leads.
 */
import type { Peer } from '../../../plx/component/contract.ts';
import { IconButton } from '../../../plx/controls/iconButton.ts';
import { Matrix } from '../../../plx/geom/matrix.ts';
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { BaseEvent } from '../../../plx/input/baseEvent.ts';
import { Displayable } from '../../../plx/scene/displayable.ts';
import { ToolkitUtils } from '../../../plx/scene/toolkitUtils.ts';
import type { Timeline } from '../timeline.ts';

export type PageDirection = 'next' | 'previous';

const ICON_SIZE = 28;

const keys = {
  previous: {
    icon: 'prev',
    defaultIcon: 'kx-fwk-icon-caret-start',
    label: 'labelAccNavPreviousPage',
    id: 'prevNavArrow',
  },
  next: { icon: 'next', defaultIcon: 'kx-fwk-icon-caret-end', label: 'labelAccNavNextPage', id: 'nextNavArrow' },
} as const;

/** Button that turns to the next or the previous page. */
export class TimelineNavButton extends IconButton implements Peer {
  readonly direction: PageDirection;
  readonly #timeline: Timeline;

  constructor(timeline: Timeline, direction: PageDirection) {
    const { icon, defaultIcon, id } = keys[direction];
    const context = timeline.getCtx();
    // A resource that isn't a string falls back to the default icon name.
    const name = timeline.getOptions()._resources?.[icon];
    const style = ToolkitUtils.getIconStyle(context, typeof name === 'string' ? name : defaultIcon);
    // The button still works if the framework's icons are missing.
    super(
      context,
      'outlined',
      { style: style ?? { character: '', transform: new Matrix() }, size: ICON_SIZE },
      {
        id,
        callback: () => timeline.turnPage(direction),
      },
    );
    // These fields can only be set after super, and setEnabled reads both, so it must not run
    // before the constructor is done.
    this.direction = direction;
    this.#timeline = timeline;
    this.setAriaRole('button');
  }

  /** The label says whether there is another page in this direction. */
  override setEnabled(isEnabled: boolean): void {
    super.setEnabled(isEnabled);
    // Comes after super.setEnabled because getAriaLabel reads the state back through isEnabled.
    this.setAriaProperty('label', this.getAriaLabel());
  }

  getAriaLabel(): string {
    const { translations = {} } = this.#timeline.getOptions();
    // An enabled button has no state in its label; a disabled one adds the translated state, or an
    // empty text without a translation.
    const states = this.isEnabled() ? [] : [translations.navArrowDisabledState ?? ''];
    return Displayable.generateAriaLabel(translations[keys[this.direction].label], states);
  }

  getTargetElem(): Element {
    return this.getElem();
  }

  getKeyboardBoundingBox(space: Displayable = this.getCtx().getStage()): Rectangle {
    // A button without dimensions yields an empty rectangle, so callers needn't handle undefined.
    return this.getDimensions(space) ?? new Rectangle();
  }

  getNextNavigable(event: BaseEvent): Peer | undefined {
    return this.#timeline.getNavigation().getNextOfButton(this, event);
  }
}
