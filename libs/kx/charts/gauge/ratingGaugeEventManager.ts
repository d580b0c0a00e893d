import type { ToolkitKeyboardEvent } from '../../plx/input/keyboard/keyboardEvent.ts';
import type { ToolkitMouseEvent } from '../../plx/input/pointer/mouseEvent.ts';
import { GaugeEventManager } from './gaugeEventManager.ts';
import type { RatingGauge } from './ratingGauge.ts';

/** Previews the value that a click would choose while the pointer is over the gauge. */
export class RatingGaugeEventManager extends GaugeEventManager<RatingGauge> {
  protected override IsShowingTooltipWhileEditing(): boolean {
    return true;
  }

  protected override PreOnMouseOver(event: ToolkitMouseEvent): void {
    super.PreOnMouseOver(event);
    if (this.IsMouseEditing || !this.gauge.IsInteractive()) return;
    this.IsMouseEditing = true;
    const { x, y } = this.GetRelativePosition(event.pageX, event.pageY);
    this.gauge.__processValueChangeStart(x, y);
  }

  protected override PreOnMouseOut(event: ToolkitMouseEvent): void {
    super.PreOnMouseOut(event);
    // Between two shapes, the pointer is still over the gauge.
    const isInside = event.relatedTarget?.isDescendantOf(this.gauge);
    if (isInside || !this.IsMouseEditing) return;
    this.IsMouseEditing = false;
    this.gauge.__processValueChangeCancel();
  }

  protected override OnMouseMove(event: ToolkitMouseEvent): void {
    if (this.gauge.getOptions().disabled) return;
    if (this.gauge.IsInteractive()) {
      const { x, y } = this.GetRelativePosition(event.pageX, event.pageY);
      // After a click, the chosen value stays visible until the pointer moves to another one.
      this.IsMouseEditing ||= this.gauge.GetValueAt(x, y) !== this.gauge.getOptions().value;
      if (this.IsMouseEditing) this.gauge.__processValueChangeMove(x, y);
    }
    super.OnMouseMove(event);
  }

  protected override OnMouseDown(event: ToolkitMouseEvent): void {
    this.StartPress(event);
  }

  protected override OnMouseUp(event: ToolkitMouseEvent): void {
    if (this.IsMouseEditing && event.button === 0) this.StopMouseEditing(event);
  }

  override ProcessKeyboardEvent(event: ToolkitKeyboardEvent): boolean {
    this.IsMouseEditing = false;
    return !this.gauge.getOptions().disabled && super.ProcessKeyboardEvent(event);
  }
}
