/** All sheets that the screens share, in the order in which each may correct the one before. A screen's own come after. */
import '@melloware/coloris/dist/coloris.css';
import 'bootstrap/dist/css/bootstrap-reboot.css';
import './inter.css';
import '@fortawesome/fontawesome-free/css/fontawesome.css';
import '@fortawesome/fontawesome-free/css/solid.css';
import '@fortawesome/fontawesome-free/css/regular.css';
import './kit.css';
