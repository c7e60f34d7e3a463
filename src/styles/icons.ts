// The names of all icons, ours and those of the controls. The sign-in page does without them.
import './icons.css'
import 'vant/es/icon/index.css'
