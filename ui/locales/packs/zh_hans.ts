import type { Pack } from '../i18n.ts';

export const zh_hans: Pack = {
  Cancel: '取消',
};
