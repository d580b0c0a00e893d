/*
 * Draws one node of the n-box from options and section widths that are worked out beforehand.
 * Rendering goes from back to front: background, indicator, icon, then labels, so later parts
 * cover earlier ones. Each section asks for its start position, which depends on the reading
 * direction, and draws nothing if its width is zero. Parts with a color that can change are also
 * recorded by name, so that after an update the node can pair them with those of its predecessor
 * and animate the difference.
 */
import type { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import type { Id } from '../../plx/component/contract.ts';
import { PathUtils } from '../../plx/geom/pathUtils.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { ClipPath } from '../../plx/scene/clipPath.ts';
import { Container } from '../../plx/scene/container.ts';
import { Displayable } from '../../plx/scene/displayable.ts';
import { SolidFill } from '../../plx/scene/solidFill.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import { ImageMarker } from '../../plx/shapes/imageMarker.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { TextUtils } from '../../plx/text/textUtils.ts';
import { Agent } from '../../plx/util/agent.ts';
import type { NBoxIcon, NBoxNodeOptions } from '../nboxOptions.ts';
import { createMarker, type MarkerBox } from './marker.ts';
import { changeColor } from './motion.ts';
import { getIcon, getIconPadding, getNodeWidth, type NodeLayout } from './nodeLayout.ts';
import { SelectablePart } from './selectable.ts';
import { createText, getContrastTo, type NBoxView, toStyle } from './view.ts';

type PaintedPart = 'background' | 'indicator' | 'indicatorIcon' | 'icon' | 'label' | 'secondaryLabel';

/** A node: its indicator, icon and labels, side by side. */
export class NBoxNode extends SelectablePart {
  /** Parts whose colors can change with the data. */
  readonly #coloredParts = new Map<PaintedPart, Displayable>();
  /**
   * Created on first use, so a node whose icons all fit never gets one.
   */
  #clipContainer: Container | undefined;

  /** All nodes with the same layout share the outline. */
  constructor(
    view: NBoxView,
    private readonly node: NBoxNodeOptions,
    private readonly layout: NodeLayout,
    private readonly outline: ClipPath,
  ) {
    super(view);
  }

  /**
   * Call this once per instance, since every call adds the children again. The frame has to exist
   * before hover and selection effects can show, which is why drawing comes before the node is
   * registered for events.
   */
  render(container: Container, x: number, y: number): void {
    container.addChild(this);
    this.setTranslate(x, y);
    this.#renderBackground();
    this.#renderIndicator();
    this.#renderIcon();
    this.#renderLabels();
    this.setAriaRole('img');
    this.setAriaProperty('label', this.getAriaLabel());
    if (this.isSelectable()) this.setCursor('pointer');
    this.updateHighlight();
    this.view.getEventManager().associate(this, this);
  }

  /**
   * In the node's own coordinates, so it starts at 0, 0 wherever the node is placed.
   */
  override getBox(): Rectangle {
    return new Rectangle(0, 0, getNodeWidth(this.layout), this.layout.height);
  }

  override getId(): Id {
    return this.node.id;
  }

  getData(): NBoxNodeOptions {
    return this.node;
  }

  getCategories(): readonly string[] {
    return this.node.categories ?? [];
  }

  protected override isHighlighted(): boolean {
    return this.view.model.isHighlighted(this.node);
  }

  getShortDesc(): string | undefined {
    const { shortDesc, label, secondaryLabel, id, _itemData } = this.node;
    // The callback hands over the node's fields together with its data item, or the node options
    // themselves if there is no item.
    const text = Displayable.resolveShortDesc(shortDesc, () => ({
      id,
      label,
      secondaryLabel,
      data: _itemData ?? this.node,
    }));
    // The labels stand in only if no description was resolved. Missing ones are dropped before
    // joining: "Ann" and "Sales" give "Ann, Sales", "Ann" alone gives "Ann", and no labels give an
    // empty string.
    return text ?? [label, secondaryLabel].filter(Boolean).join(', ');
  }

  getDatatip(): string | undefined {
    return this.getShortDesc();
  }

  getDatatipColor(): string {
    return this.#color;
  }

  animateColors(handler: DataAnimationHandler, old: NBoxNode): void {
    for (const [name, part] of this.#coloredParts) {
      const oldPart = old.#coloredParts.get(name);
      // A part that the old node didn't have is skipped and shows its final color from the start.
      if (oldPart) changeColor(this.view, part, oldPart, handler);
    }
  }

  /**
   * Adds a part and records it under its name. A name holds one part, so a second one with the
   * same name would replace the first in color animations, though both would stay visible.
   */
  #add(name: PaintedPart, part: Displayable, parent: Container = this): void {
    parent.addChild(part);
    this.#coloredParts.set(name, part);
  }

  /**
   * Returns a container that clips icons to the node's outline. It's separate, because icons can have their own clip
   * paths.
   */
  #getClipContainer(): Container {
    if (!this.#clipContainer) {
      this.#clipContainer = new Container(this.getCtx());
      this.#clipContainer.setMouseEnabled(false);
      this.#clipContainer.setClipPath(this.outline);
      this.addChild(this.#clipContainer);
    }
    return this.#clipContainer;
  }

  getAriaLabel(): string {
    const { stateSelected = '', stateUnselected = '' } = this.view.getOptions().translations ?? {};
    const state = this.isSelected() ? stateSelected : stateUnselected;
    // The selection state is part of the label only if nodes can be selected, so the label has to
    // be built again whenever the selection changes.
    return Displayable.generateAriaLabel(this.getShortDesc(), this.isSelectable() ? [state] : []);
  }

  get #color(): string {
    return this.node.color ?? this.view.getStyles().nodeDefaults?.color ?? '#ffffff';
  }

  /** In right-to-left layouts, the sections are in reverse order. */
  #getStart(section: 'indicator' | 'icon' | 'label'): number {
    // With widths of 10, 40 and 100 for indicator, icon and label, the sections start at 0, 10 and
    // 50. From right to left, the label starts at 0, the icon at 100 and the indicator at 140.
    const { indicator, icon, label } = this.layout;
    const isRightToLeft = Agent.isRightToLeft(this.getCtx());
    if (section === 'indicator') return isRightToLeft ? label + icon : 0;
    if (section === 'icon') return isRightToLeft ? label : indicator;
    return isRightToLeft ? 0 : indicator + icon;
  }

  #renderBackground(): void {
    const { w, h } = this.getBox();
    const { borderRadius, borderColor, borderWidth } = this.view.getStyles().nodeDefaults ?? {};
    // The frame is added before the background, so the background is painted over it.
    const frame = this.createFrame(this.getBox());
    frame.setInvisibleFill();
    const background = new Rect(this.getCtx(), 0, 0, w, h);
    background.setCornerRadius(borderRadius, borderRadius);
    background.setFill(new SolidFill(this.#color));
    // A border needs both a color and a width other than zero.
    if (borderColor && borderWidth) background.setStroke(new Stroke(borderColor, 1, borderWidth));
    // The svg variants of style and class name win over the plain ones.
    const style = toStyle(this.node.svgStyle ?? this.node.style);
    if (style) background.setCSSStyle(style);
    const name = this.node.svgClassName ?? this.node.className;
    if (name) background.setClassName(name);
    this.addChild(frame);
    this.#add('background', background);
  }

  #renderIndicator(): void {
    const { indicatorColor, indicatorIcon } = this.node;
    const { indicator: width, height } = this.layout;
    const x = this.#getStart('indicator');
    // The section widths come from the layout that all nodes share, so a node can have an
    // indicator of its own and still get no space for it.
    if (width === 0) return;
    if (indicatorColor) {
      const band = new Rect(this.getCtx(), x, 0, width, height);
      band.setFill(new SolidFill(indicatorColor));
      // The band is a plain rectangle. The outline cuts it to the node's shape.
      band.setClipPath(this.outline);
      this.#add('indicator', band);
    }
    if (!indicatorIcon) return;
    const icon = { ...this.view.getStyles().nodeDefaults?.indicatorIconDefaults, ...indicatorIcon };
    // Without a band, the icon sits directly on the node's color, so the contrast is taken from
    // that instead.
    const backgroundColor = indicatorColor ?? this.#color;
    const box = { x: x + width / 2, y: height / 2, w: icon.width ?? 0, h: icon.height ?? 0 };
    // An icon wider than its section is centered on it and sticks out on both sides: 30 pixels in
    // a section of 20 at position 0 reach from -5 to 25. The container cuts off what lies outside
    // the node.
    const parent = box.w > width ? this.#getClipContainer() : this;
    this.#add(
      'indicatorIcon',
      createMarker(this.getCtx(), box, icon, getContrastTo(this.view, backgroundColor), backgroundColor),
      parent,
    );
  }

  #renderIcon(): void {
    const { label, secondaryLabel } = this.node;
    const { icon: sectionWidth, requiredIconWidth, height, indicator, label: labelWidth } = this.layout;
    const icon = getIcon(this.view, this.node);
    if (!icon || sectionWidth === 0) return;
    const context = this.getCtx();
    // Covers both sides: a ratio of 0.1 and a height of 40 give 8, so an icon without a height of
    // its own is 32 high.
    const padding = 2 * getIconPadding(icon, height);
    // If the icon has to be clipped, its left part stays visible.
    const x = this.#getStart('icon') + Math.max(sectionWidth, requiredIconWidth) / 2;
    // The center is based on the required width, not on the visible one. If 50 pixels are needed
    // and the section has 30, the center is 25 from its start and the section shows the first 30.
    const box = { x, y: height / 2, w: icon.width ?? requiredIconWidth - padding, h: icon.height ?? height - padding };
    // With no indicator or no label beside it, the icon touches an outer edge of the node and has
    // to follow the outline there. Between two other sections it can't reach the corners.
    const isAtEdge = indicator === 0 || labelWidth === 0;
    const parent = this.#clipIcon(box, sectionWidth, isAtEdge ? this.#getClipContainer() : this);
    // An image takes precedence over initials. Icons with neither are drawn as a shape by the same
    // marker.
    if (!icon.initials || icon.source) {
      this.#add('icon', createMarker(context, box, icon, getContrastTo(this.view, this.#color), this.#color), parent);
      return;
    }
    this.#renderAvatar(box, icon, parent);
    const initials = createText(context, icon.initials, undefined, 'center');
    // The larger text is for nodes with no label or with two. A single label keeps the smaller
    // one.
    initials.setClassName(`kx-nbox-node-initials${label && !secondaryLabel ? '' : ' kx-nbox-node-initials-lg'}`);
    initials.setX(box.x).setY(box.y);
    parent.addChild(initials);
  }

  /** Clips an icon that is larger than its section, so that the labels stay visible. */
  #clipIcon({ w, h }: MarkerBox, sectionWidth: number, parent: Container): Container {
    const { height } = this.layout;
    // An icon that fits goes straight into the given parent. Otherwise a nested container adds the
    // section's clip to whatever clip the parent has, and the caller must add the icon to the
    // returned container.
    if (w <= sectionWidth && h <= height) return parent;
    const [clipContainer, clip] = [new Container(this.getCtx()), new ClipPath()];
    clip.addRect(this.#getStart('icon'), 0, sectionWidth, height);
    clipContainer.setMouseEnabled(false);
    clipContainer.setClipPath(clip);
    parent.addChild(clipContainer);
    return clipContainer;
  }

  /** Draws the background of initials: a color and, if a style sheet defines one, a pattern. */
  #renderAvatar(box: MarkerBox, icon: NBoxIcon, parent: Container): void {
    const { background = 'neutral', backgroundSize = 0, borderRadius } = icon;
    const context = this.getCtx();
    // The key is left out if no radius is set, so the marker options don't contain an undefined
    // value.
    const radius = borderRadius === undefined ? {} : { borderRadius };
    // The same name is used as a CSS class and to look up the pattern.
    const name = `kx-nbox-node-initials-${background}`;
    const colorShape = createMarker(context, box, { shape: 'rectangle', ...radius }, this.#color, this.#color);
    const sharedClass = background === 'neutral' ? '' : ` kx-avatar-bg-${background}`;
    colorShape.setClassName(`kx-nbox-node-initials-bg-color${sharedClass} ${name}`);
    this.#add('icon', colorShape, parent);
    const source = this.view.getAvatarPattern(name);
    // The color shape is already in place, so without a pattern the initials get a plain
    // background.
    if (source === undefined) return;
    const { x, y, w, h } = box;
    const pattern = new ImageMarker(context, x, y, backgroundSize, backgroundSize, { source });
    pattern.setClassName('kx-nbox-node-initials-background-pattern');
    pattern.setMouseEnabled(false);
    // Converts the center to a top left corner: a box of 32 by 32 around 50, 20 starts at 34, 4.
    // The pattern has a size of its own and is cut to this area.
    const outline = [x - w / 2, y - h / 2, w, h] as const;
    const clip = new ClipPath();
    clip.addPath(PathUtils.rectangleWithBorderRadius(...outline, borderRadius, Math.min(w, h), '0'));
    pattern.setClipPath(clip);
    parent.addChild(pattern);
  }

  #renderLabels(): void {
    const { label, secondaryLabel } = this.node;
    const { indicator, icon, label: width, height } = this.layout;
    const { nodeStartLabelGap, nodeLabelOnlyStartLabelGap, nodeEndLabelGap, nodeInterLabelGap } = this.view.getLayout();
    const { labelStyle, secondaryLabelStyle } = this.view.getStyles().nodeDefaults ?? {};
    const startGap = indicator + icon > 0 ? nodeStartLabelGap : nodeLabelOnlyStartLabelGap;
    const maxLabelWidth = width - startGap - nodeEndLabelGap;
    // A secondary label is never drawn without a label. The width can be used up by the gaps when
    // the section has shrunk to a swatch.
    if (!label || maxLabelWidth <= 0) return;
    const isRightToLeft = Agent.isRightToLeft(this.getCtx());
    // This is the edge where reading starts. From right to left the section begins at 0, so a
    // width of 100 and a gap of 8 put the right edge of the text at 92.
    const x = isRightToLeft ? width - startGap : this.#getStart('label') + startGap;
    const write = (part: PaintedPart, text: string, style: CSSStyle | undefined) => {
      const node = createText(this.getCtx(), text, style, isRightToLeft ? 'right' : 'left');
      node.setFill(new SolidFill(style?.getStyle(CSSStyle.COLOR) ?? getContrastTo(this.view, this.#color)));
      node.setX(x).setY(height / 2);
      // A text that doesn't fit isn't recorded for color animations and counts as absent below.
      if (!TextUtils.fitText(node, maxLabelWidth, height, this)) return undefined;
      this.#coloredParts.set(part, node);
      return node;
    };
    // The label is emphasized only above a secondary label. The style is cloned first, because it
    // belongs to the defaults for all nodes.
    const firstText = write(
      'label',
      label,
      secondaryLabel ? labelStyle?.clone().setStyle('font-weight', '600') : labelStyle,
    );
    const secondText = secondaryLabel ? write('secondaryLabel', secondaryLabel, secondaryLabelStyle) : undefined;
    if (!secondText) return;
    const [firstHeight, secondHeight] = [firstText?.getDimensions().h ?? 0, secondText.getDimensions().h];
    // Centers both texts as one block. With a height of 50, texts of 16 and 14 and a gap of 2, the
    // block starts at 9, and the text centers are at 17 and 34. If the first text is absent, its
    // height counts as 0.
    const top = (height - firstHeight - secondHeight - nodeInterLabelGap) / 2;
    firstText?.setY(top + firstHeight / 2);
    secondText.setY(top + firstHeight + nodeInterLabelGap + secondHeight / 2);
  }
}
