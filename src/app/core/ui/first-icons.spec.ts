/*
 * Compares the copied icons with those in `ionicons/icons`. A changed drawing fails, and so does
 * an export of `first-icons` that isn't listed here.
 */
import * as icons from 'ionicons/icons';
import * as firstIcons from './first-icons';

it('the first pages have the same icons as all others', () => {
  const { alertCircle, alertCircleOutline, chatbubbleOutline, chevronBackOutline, chevronExpand } = icons;
  const { closeOutline, helpCircleOutline, lockClosedOutline } = icons;
  expect({ ...firstIcons }).toEqual({
    alertCircle,
    alertCircleOutline,
    chatbubbleOutline,
    chevronBackOutline,
    chevronExpand,
    closeOutline,
    helpCircleOutline,
    lockClosedOutline,
  });
});
