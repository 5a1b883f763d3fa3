import './controller.css';

const { config } = window.corvaneAPI.tenant;
const name = document.querySelector('main');
if (config && name) {
  name.textContent = config.app.appName;
  const { backgroundColor, primaryColor } = config.theme ?? {};
  if (backgroundColor) document.body.style.setProperty('--brand-background', backgroundColor);
  if (primaryColor) document.body.style.setProperty('--brand-primary', primaryColor);
}
