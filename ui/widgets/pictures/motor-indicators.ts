import { h, type FunctionalComponent } from 'vue';
import MotorIndicatorSide from './MotorIndicatorSide.vue';

type Side = FunctionalComponent<{ folder: string; progress: number; level: number }>;

export const MotorIndicatorLeftSide: Side = (props) => h(MotorIndicatorSide, { ...props, side: 'Left' });
export const MotorIndicatorRightSide: Side = (props) => h(MotorIndicatorSide, { ...props, side: 'Right' });
