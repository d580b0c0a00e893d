/*
 * Puts a label box and a value box into a wrapping Flex. With the edge "start", both get fixed
 * widths that add up to 100%; otherwise the arrangement is left to the class names. The contexts
 * of the form and the field supply the read-only state and the wrapping that choose those classes.
 */
import type { ComponentChildren } from 'preact';
import { useFormContext, useFormFieldContext } from '../hooks/formContext.ts';
import { Flex } from '../layout/flex.tsx';
import { classNames } from '../utils/classNames.ts';
import { sizeToCSS } from '../utils/size.ts';
import './label.css';

interface Props {
  readonly label?: ComponentChildren;
  readonly labelEdge?: 'start' | 'top' | 'inside' | 'none' | undefined;
  /** Width of a label beside its value. */
  readonly labelStartWidth?: string | undefined;
  readonly children?: ComponentChildren;
}

/** Places a label beside or above its value. */
export function LabelValueLayout({ label, labelEdge, labelStartWidth = '33%', children }: Props) {
  const form = useFormContext();
  const field = useFormFieldContext();
  // In a form layout, the form's state wins, even if the field says otherwise.
  const isReadonly = form.isFormLayout ? form.isReadonly : field.isReadonly;
  const isBeside = labelEdge === 'start';
  // Form layouts can also set the width as a CSS length.
  const width = String(sizeToCSS(labelStartWidth) || labelStartWidth);
  const boxNames = [
    'kx-label-box',
    isBeside && 'kx-label-box-start',
    labelEdge === 'top' && 'kx-label-box-top',
    labelEdge === 'top' && isReadonly && 'kx-label-box-top-readonly',
  ];
  const innerNames = [
    'kx-label-inner',
    isBeside && 'kx-label-inner-start',
    isBeside && !isReadonly && 'kx-label-inner-start-editable',
    form.labelWrapping === 'truncate' && 'kx-label-inner-nowrap',
  ];
  // A width of "60px" makes sizeToCSS return 0, so the text itself is used, and the value gets
  // calc(100% - 60px).
  return (
    <Flex wrap="wrap" align="start">
      <div class={classNames(boxNames)} style={isBeside ? fixedWidth(width) : {}}>
        <div class={classNames(innerNames)}>{label}</div>
      </div>
      <div class="kx-value-box" style={isBeside ? fixedWidth(`calc(100% - ${width})`) : {}}>
        {children}
      </div>
    </Flex>
  );
}

/**
 * The maximum keeps a box from growing beyond its share of the line.
 */
const fixedWidth = (width: string) => ({ flexBasis: width, width, maxWidth: width });
