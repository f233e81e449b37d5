import type { Component } from 'vue';
import type { SettingsPage } from '#ui/core/tables/products.ts';
import LightsTile from '../lights/LightsTile.vue';
import MappingTile from '../mapping/MappingTile.vue';
import MotionTile from '../motion/MotionTile.vue';
import MotorsTile from '../motors/MotorsTile.vue';
import ScreenTile from '../screen/ScreenTile.vue';
import SticksTile from '../sticks/SticksTile.vue';
import TriggersTile from '../triggers/TriggersTile.vue';

export const tiles: Record<SettingsPage, Component> = {
  rgb: LightsTile,
  screen: ScreenTile,
  motion: MotionTile,
  motors: MotorsTile,
  triggers: TriggersTile,
  sticks: SticksTile,
  mapping: MappingTile,
};
