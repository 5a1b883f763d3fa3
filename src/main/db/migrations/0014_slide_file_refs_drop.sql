-- Which files are in use is read from the slides' documents. For databases that still have the view.
DROP VIEW `slide_file_refs`;
