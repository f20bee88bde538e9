interface Icon {
  componentWillLoad(this: HTMLElement): unknown;
  render(this: HTMLElement): object;
}

/**
 * Hides icons from screen readers, as there is always a text beside them or a button with a name. Icons with a label
 * are still read. Icons that can be tapped are announced as buttons, not as images.
 */
export async function silenceIcons(): Promise<void> {
  const icon = (await customElements.whenDefined('ion-icon')).prototype as Icon;
  const { componentWillLoad, render } = icon;
  icon.componentWillLoad = function () {
    if (!this.hasAttribute('aria-label')) this.setAttribute('aria-hidden', 'true');
    return componentWillLoad.call(this);
  };
  icon.render = function () {
    const node = render.call(this);
    const attributes = (Object.values(node) as ({ role?: string } | null)[]).find((part) => part?.role);
    if (attributes && this.hasAttribute('tabindex')) attributes.role = 'button';
    return node;
  };
}
