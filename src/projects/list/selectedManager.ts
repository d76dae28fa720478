import { eventBus } from '../../common/eventBus.ts';
import type { Row } from './RowList.ts';

/** Which row was touched last, and which one is swiped open. */
class SelectedManager {
  selectedItem?: Row;
  slideItem?: Row;

  setSelectedItem(item: Row): void {
    this.selectedItem = item;
    eventBus.emit('changeSelectedItem', item);
  }

  setSlideItem(item?: Row): void {
    this.slideItem = item;
  }
}

export const selectedManager = new SelectedManager();
