import * as icons from 'ionicons/icons';
import * as firstIcons from './first-icons';

it('draws the icons of the first pages like those of all others', () => {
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
