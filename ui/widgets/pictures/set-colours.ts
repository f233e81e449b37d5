import { inject, onScopeDispose, provide, shallowRef, watch, type InjectionKey, type Ref } from 'vue';
import type { Rgb } from '#common/records/reports.ts';

/** By the names that a controller gives its lights. */
type LightColours = Readonly<Record<string, Rgb>>;

const key: InjectionKey<Ref<LightColours | undefined>> = Symbol('set colours');
/** By then the controller has saved them, and tells of them itself. In ms. */
const REPORTED = 700;

/** For a view that sets colours: the pictures in it show them at once. */
export function provideSetColours(colours: () => LightColours | undefined): void {
  const shown = shallowRef<LightColours>();
  provide(key, shown);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const end = (): void => {
    clearTimeout(timer);
    shown.value = undefined;
  };
  watch(colours, (set) => {
    end();
    shown.value = set;
    timer = setTimeout(end, REPORTED);
  });
  onScopeDispose(end);
}

export const useSetColours = (): Readonly<Ref<LightColours | undefined>> => inject(key, shallowRef());
