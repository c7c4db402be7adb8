// Runs under gjs: two windows of one program, each with a page and the focus in its first field. After the fields comes a box
// with another one. Once the box has the focus, a text beside it is selected and goes.

import Gtk from 'gi://Gtk?version=3.0'
import WebKit2 from 'gi://WebKit2?version=4.1'

Gtk.init(null)
for (const name of ['first', 'second']) {
  const view = new WebKit2.WebView()
  const field = `<textarea autofocus>words of the ${name}</textarea><input>`
  const box = `<div tabindex="0" onfocus="setTimeout(vanish)"><textarea></textarea></div><p id="gone">gone</p>`
  const script = `function vanish() { getSelection().selectAllChildren(gone); gone.textContent = '' }`
  view.load_html(`<p>Private words beside the ${name}</p>${field}${box}<script>${script}</script>`, null)
  const window = new Gtk.Window({ title: `The ${name} window` })
  window.add(view)
  window.show_all()
}
Gtk.main()
