/*
 * Describes one word of the tag cloud as a plain object, read from its peer and from the style of
 * its displayable at the moment of the call.
 */
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { ItemAutomation } from '../items/itemAutomation.ts';
import type { TagCloud } from './tagCloud.ts';
import type { TagCloudObjPeer } from './tagCloudItem.ts';

export class TagCloudAutomation extends ItemAutomation<TagCloud, TagCloudObjPeer> {
  /**
   * Returns undefined if no peer has this index, because `peer &&` passes the missing peer on.
   */
  getItem(index: number) {
    const peer = this.GetItems().get(index);
    const style = peer?.getDisplayable().getCSSStyle();
    return (
      peer && {
        color: peer.getDatatipColor(),
        currentColor: style?.getStyle(CSSStyle.COLOR),
        backgroundColor: style?.getStyle(CSSStyle.BACKGROUND_COLOR),
        tooltip: peer.getShortDesc(),
        label: peer.getLabel(),
        value: peer.getValue(),
        selected: peer.isSelected(),
      }
    );
  }

  protected override GetItems(): ReadonlyMap<number, TagCloudObjPeer> {
    return this.component.getObjectsByIndex();
  }
}
