import { h, type FunctionalComponent } from 'vue';
import MotorIndicatorSide from './MotorIndicatorSide.vue';

type MotorIndicator = FunctionalComponent<{ folder: string; progress: number; level: number }>;

export const MotorIndicatorLeftSide: MotorIndicator = (props) =>
  h(MotorIndicatorSide, { ...props, side: 'Left' });
export const MotorIndicatorRightSide: MotorIndicator = (props) =>
  h(MotorIndicatorSide, { ...props, side: 'Right' });
