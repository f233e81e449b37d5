import type { Menu as ElectronMenu, MenuItem, MenuItemConstructorOptions } from 'electron';

type Provided = 'append' | 'items';

/** Windows without a frame have no bar for it, so a menu is only kept. */
export class Menu implements Pick<ElectronMenu, Provided> {
  items: MenuItem[] = [];

  append(item: MenuItem): void {
    this.items.push(item);
  }

  static buildFromTemplate(template: (MenuItemConstructorOptions | MenuItem)[]): Menu {
    const menu = new Menu();
    for (const { submenu, ...item } of template) {
      const below = Array.isArray(submenu) ? Menu.buildFromTemplate(submenu) : submenu;
      menu.append({ type: 'normal', enabled: true, visible: true, ...item, submenu: below } as MenuItem);
    }
    return menu;
  }

  /** Until the program sets its own, there is a usual one. */
  static #application: Menu | null = Menu.buildFromTemplate(
    ['File', 'Edit', 'View', 'Window', 'Help'].map((label) => ({ label })),
  );
  static setApplicationMenu = (menu: Menu | null): void => void (Menu.#application = menu);
  static getApplicationMenu = (): Menu | null => Menu.#application;
}
