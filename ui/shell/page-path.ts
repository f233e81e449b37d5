import type { PageName } from '#ui/core/tables/pages.ts';

export function pathOfPage(model: string, page: PageName): string {
  if (page === 'buttonTest') return `/${model}/buttonTest`;
  const overviewPath = `/${model}/profileInfo`;
  return page === 'overview' ? overviewPath : `${overviewPath}/${page}`;
}
